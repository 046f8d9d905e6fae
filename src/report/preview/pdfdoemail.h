// A PDF on its way into a mail, which reads it only when it is sent. It lies in a folder of its own until then: a
// colleague on this computer may be mailing another customer's under the same name.
#pragma once

#include <QString>

class PdfDoEmail
{
public:
    explicit PdfDoEmail(const QString &nome); // which the customer reads
    ~PdfDoEmail();
    PdfDoEmail(const PdfDoEmail &) = delete;
    PdfDoEmail &operator=(const PdfDoEmail &) = delete;

    const QString arquivo; // to be written
};
