#include "image_data.h"

#include "shell/text/text_parts.h"

#include "platform/files/file.h"

namespace basQuillon {

static ImageData::Record readRecord(File &file)
{
    ImageData::Record record;
    file.read(record.values[0], record.values[1], record.text);
    record.text.replace("\\n", "\r\n");
    for (const QString &number : CommaList(file.line()))
        record.numbers.append(leadingNumber(number));
    return record;
}

std::optional<ImageData> getImageData(const QString &path)
{
    ImageData data;
    const int error = tried([&] {
        File file = File::input(path);
        if (file.line() != "QUILLON IMAGE DATA")
            fail(Err::NoData);
        int count = 0;
        file.read(count);
        for (double &number : data.header)
            file.read(number);
        file.read(data.title);
        while (data.records.size() < count)
            data.records.append(readRecord(file));
    });
    return error ? std::nullopt : std::optional(data);
}

}
