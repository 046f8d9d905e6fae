#include "report/vocabulary.h"

// clang-format off: an entry is read as one

namespace {

using namespace Vocabulary;

const QStringList objects = {"text", "cell", "line", "box", "image", "barcode", "qrcode", "check", "region", "copy"};
const QStringList sections = {"band", "detail", "group", "table", "totals"};

const std::vector<Attribute> common = {{"name", Kind::Name, "Nome", {}},
                                       {"when", Kind::Expression, "Mostra quando", {}}};
const std::vector<Attribute> place = {{"x", Kind::Length, "Esquerda", {}},
                                      {"y", Kind::Length, "Topo", {}},
                                      {"w", Kind::Length, "Largura", {}},
                                      {"h", Kind::Length, "Altura", {}}};
const std::vector<Attribute> letters = {{"size", Kind::Number, "Tamanho da letra", {}},
                                        {"bold", Kind::Flag, "Negrito", {}},
                                        {"italic", Kind::Flag, "Itálico", {}},
                                        {"condensed", Kind::Flag, "Estreita", {}},
                                        {"color", Kind::Colour, "Cor", {}},
                                        {"align", Kind::Choice, "Alinhamento", {"left", "center", "right"}}};
const std::vector<Attribute> source = {{"field", Kind::Name, "Campo", {}}, {"value", Kind::Text, "Valor", {}}};
const std::vector<Attribute> band = {{"height", Kind::Length, "Altura", {}},
                                     {"newpage", Kind::Flag, "Nova página", {}},
                                     {"keep", Kind::Flag, "Mantém junto", {}},
                                     {"fill", Kind::Colour, "Fundo", {}}};

std::vector<Attribute> join(std::initializer_list<std::vector<Attribute>> lists)
{
    std::vector<Attribute> all;
    for (const auto &list : lists) all.insert(all.end(), list.begin(), list.end());
    return all;
}

std::vector<Element> build()
{
    const std::vector<Attribute> list = {{"data", Kind::Name, "Dados", {}},
                                         {"link", Kind::Text, "Ligação com os dados de fora", {}},
                                         {"stripes", Kind::Flag, "Zebrado", {}}};
    const std::vector<Attribute> cell = {{"format", Kind::Format, "Formato", {}},
                                         {"grow", Kind::Flag, "Cresce com o texto", {}},
                                         {"title", Kind::Text, "Título na planilha", {}}};
    return {
        {"report", "Relatório",
         QStringList{"data", "background", "pageheader", "pagefooter", "pagetotals"} + sections,
         {{"title", Kind::Text, "Título", {}},
          {"paper", Kind::Text, "Papel", {"A4", "A5", "Letter", "70x50"}},
          {"orientation", Kind::Choice, "Orientação", {"portrait", "landscape"}},
          {"margins", Kind::Text, "Margens", {}},
          {"size", Kind::Number, "Tamanho da letra", {}},
          {"empty", Kind::Choice, "Sem dados", {"message", "print"}}}},
        {"data", "Consulta", {}, {{"name", Kind::Name, "Nome", {}}}},
        {"background", "Fundo da página", objects, common},
        {"pageheader", "Cabeçalho da página", objects + QStringList{"band"}, join({common, band})},
        {"pagefooter", "Rodapé da página", objects + QStringList{"band"}, join({common, band})},
        {"pagetotals", "Totais da página", objects, join({common, band, letters})},
        {"band", "Faixa", objects + QStringList{"band"},
         join({common, band,
               {{"repeat", Kind::Flag, "Repete em cada página", {}}, {"bottom", Kind::Flag, "Ao pé da página", {}}}})},
        {"detail", "Linha de dados", objects + sections,
         join({common, band, list, {{"columns", Kind::Number, "Linhas lado a lado", {}}}})},
        {"group", "Grupo", sections,
         {{"name", Kind::Name, "Nome", {}},
          {"by", Kind::Expression, "Agrupa por", {}},
          {"newpage", Kind::Flag, "Cada um em nova página", {}},
          {"restart", Kind::Flag, "Recomeça a numeração", {}},
          {"keep", Kind::Flag, "Mantém junto", {}}}},
        {"table", "Tabela", QStringList{"column", "band", "detail", "table"},
         join({common, list,
               {{"size", Kind::Number, "Tamanho da letra", {}},
                {"condensed", Kind::Flag, "Estreita", {}},
                {"heads", Kind::Flag, "Mostra os títulos", {}}}})},
        {"column", "Coluna", {},
         join({{{"w", Kind::Text, "Largura", {}}}, common, source, cell, letters, {{"sum", Kind::Flag, "Soma", {}}}})},
        {"totals", "Totais", {}, join({common, letters})},
        {"region", "Região", objects, join({common, place, {{"data", Kind::Name, "Dados", {}}}})},
        {"copy", "Cópia de uma região", {},
         {{"of", Kind::Name, "Região", {}},
          {"data", Kind::Name, "Dados", {}},
          {"x", Kind::Length, "Esquerda", {}},
          {"y", Kind::Length, "Topo", {}}}},
        {"text", "Texto", {},
         join({common, place, source, cell, letters,
               {{"valign", Kind::Choice, "Alinhamento vertical", {"top", "middle", "bottom"}},
                {"rotate", Kind::Number, "Giro em graus", {}},
                {"fill", Kind::Colour, "Fundo", {}}}})},
        {"cell", "Campo com moldura", {},
         join({{{"caption", Kind::Text, "Legenda", {}}}, common, place, source, cell, letters,
               {{"fill", Kind::Colour, "Fundo", {}}}})},
        {"line", "Linha", {},
         join({common, place, {{"thick", Kind::Number, "Espessura", {}},
                              {"dotted", Kind::Flag, "Pontilhada", {}},
                              {"color", Kind::Colour, "Cor", {}}}})},
        {"box", "Moldura", {},
         join({common, place,
               {{"thick", Kind::Number, "Espessura", {}},
                {"radius", Kind::Number, "Raio dos cantos", {}},
                {"color", Kind::Colour, "Cor", {}},
                {"fill", Kind::Colour, "Fundo", {}}}})},
        {"image", "Imagem", {},
         join({common, place, {{"file", Kind::Text, "Arquivo", {}}, {"field", Kind::Name, "Campo", {}}}})},
        {"barcode", "Código de barras", {},
         join({common, place, source,
               {{"type", Kind::Choice, "Tipo", {"code39", "code128", "ean8", "itf"}},
                {"module", Kind::Number, "Barra estreita", {}},
                {"align", Kind::Choice, "Alinhamento", {"left", "center", "right"}}}})},
        {"qrcode", "Código QR", {}, join({common, place, source, {{"quiet", Kind::Number, "Margem em módulos", {}}}})},
        {"check", "Marca", {}, join({common, place, source, {{"color", Kind::Colour, "Cor", {}}}})},
    };
}

} // namespace

const Vocabulary::Attribute *Vocabulary::Element::attribute(QStringView name) const
{
    for (const Attribute &attribute : attributes)
        if (attribute.name == name) return &attribute;
    return nullptr;
}

const std::vector<Vocabulary::Element> &Vocabulary::elements()
{
    static const std::vector<Element> all = build();
    return all;
}

const Vocabulary::Element *Vocabulary::element(QStringView tag)
{
    for (const Element &element : elements())
        if (element.tag == tag) return &element;
    return nullptr;
}
