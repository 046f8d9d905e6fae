#include "dfe/colecao.h"

#include "base/paths.h"
#include "dfe/arvorexml.h"
#include "dfe/documentoxml.h"

void TDocumentoDFe::setXMLOriginal(const QString &xml) { m_xml = ComDeclaracaoUtf8(xml); }

void TDocumentoDFe::LerXML(const QString &xml)
{
    setXMLOriginal(xml);
    ler(xml);
}

QStringList SepararDocumentos(const QString &xml, const TFamiliaDFe &familia)
{
    struct Trecho
    {
        qsizetype inicio, fim;
    };
    std::vector<std::vector<Trecho>> porModelo(familia.modelos.size());
    qsizetype envelope = -1, documento = -1; // where the open ones begin
    Trecho *noEnvelope = nullptr;
    const auto exigirFechado = [&](qsizetype aberto) {
        if (aberto >= 0) familia.falhar(QStringLiteral("XML incompleto ou danificado: falta o fim do documento."));
    };
    for (MarcaXml tag; (tag = ProximaMarca(xml, tag.fim));) {
        if (tag.tipo == MarcaXml::Vazia) continue;
        const bool fecha = tag.tipo == MarcaXml::Fecha;
        for (size_t i = 0; i < porModelo.size(); ++i) {
            const auto &[codigo, elemento, processado] = familia.modelos[i];
            if (tag.nome == elemento) {
                if (!fecha) exigirFechado(documento);
                if (fecha && documento >= 0) {
                    noEnvelope = &porModelo[i].emplace_back(Trecho{documento, tag.fim});
                    if (envelope < 0) noEnvelope = nullptr;
                }
                documento = fecha ? -1 : tag.inicio;
            } else if (tag.nome == processado || (tag.nome.startsWith(u"proc") && tag.nome.sliced(4) == elemento)) {
                if (!fecha) exigirFechado(envelope);
                if (fecha && noEnvelope) *noEnvelope = {envelope, tag.fim};
                envelope = fecha ? -1 : tag.inicio;
                noEnvelope = nullptr;
            }
        }
    }
    exigirFechado(std::max(documento, envelope));

    // A text is of one model: the last of the family's that it holds.
    QStringList textos;
    for (auto modelo = porModelo.rbegin(); modelo != porModelo.rend() && textos.isEmpty(); ++modelo)
        for (const auto [inicio, fim] : *modelo) textos << xml.sliced(inicio, fim - inicio);
    return textos;
}

QString TextoDoArquivo(const QString &caminho, QString *real)
{
    TLeitor arquivo;
    arquivo.CarregarArquivo(caminho);
    if (real) *real = Paths::real(caminho);
    return arquivo.Arquivo;
}
