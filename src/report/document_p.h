// The inside of a document, for those who fill it and those who write it out.
#pragma once

#include "report/canvas.h"
#include "report/document.h"
#include "report/look.h"
#include "report/record.h"

struct Document::Run
{
    PageSetup setup;
    std::shared_ptr<const std::vector<BandLook>> looks;
    std::vector<QVariant> late;
    std::vector<QImage> pictures;
};

struct Document::Placed
{
    const BandLook &band;
    const ItemLook &look;
    const ItemChange &change;
    QRectF place;
    QString text;   // of a text or a code
    QVariant value; // the first one in it
    const Run &run;
    int record; // which printing of a band on the page
};
