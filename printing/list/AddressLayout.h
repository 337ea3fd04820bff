// For other editions, which keep a ledger of customers: where the fields of an address stand on a label, a postcard or
// an envelope. All measures are millimetres.
#pragma once

#include "platform/graphics/font.h"

#include <optional>
#include <QRectF>

struct AddressRecord {
    QString note;       // It is shown in the strip. Of an envelope it is the addressee's kind: "法人", "支店" …
    QStringList values; // one for each field of the layout
};

struct AddressField {
    QPointF at;
    double length = 0; // across a label, down a postcard; a longer text is set smaller
    Font font = {.size = 0};
};

enum class PostalCode { None, FiveDigits, SevenDigits };

struct LabelLayout {
    QSizeF label;
    int lblX = 1;
    int lblY = 1;
    QList<std::optional<AddressField>> fields;
};

struct PostcardLayout {
    PostalCode code = PostalCode::SevenDigits;
    QList<AddressField> fields; // The first is the postal code.
};

struct EnvelopeLayout {
    struct Field {
        enum Kind { Text, Code, Image };

        Kind kind = Text;
        QRectF box; // A text is written downwards where this is higher than wide.
        Font font = {.size = 0};
        bool printed = true;
        QString honorific = {}; // "なし", "自動", or what is appended
        // The honorific is left to that field if it has a value, as a firm leaves it to the person named below it.
        std::optional<int> yieldsTo = {};
        bool turned = false;    // A code runs downwards.
        QString file = {};      // of an image; without a folder it lies in the data folder
        bool stretched = false; // An image fills its box.
    };

    QString name;
    QSizeF size;
    QPointF margins = {};
    PostalCode code = PostalCode::None;
    QPointF guidesAt = {}; // of the printed boxes for the code, from the envelope's corner
    bool guidesTurned = false;
    QList<Field> fields = {};
};
