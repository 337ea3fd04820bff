// Private to the platform: the lists of lines that curl takes for heads, commands and recipients.
#pragma once

#include <curl/curl.h>
#include <memory>
#include <QByteArrayList>

using CurlList =
    std::unique_ptr<curl_slist, std::integral_constant<decltype(&curl_slist_free_all), &curl_slist_free_all>>;

inline CurlList curlList(const QByteArrayList &lines)
{
    curl_slist *list = nullptr;
    for (const QByteArray &line : lines)
        list = curl_slist_append(list, line.constData());
    return CurlList(list);
}
