#include "ctrc/cte/InformeChaveNfe.h"

#include "base/rotinas.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"
#include "issuing/DMCTE.h"

TfrmInformeChaveNfe::TfrmInformeChaveNfe(TDMCTE &DMCTE) : m_DMCTE(DMCTE)
{
    Titulo("Informe a chave da Nfe");
    Conteudo.row(edtChaveNfe.label("Faça a Leitura do código de barras da NFe ou digite manualmente").width(56));
    Botao(btnImportarPorXML.hint("Importar Dados por XML").action("Importar", "importar", [this, &DMCTE] {
        if (!DMCTE.ImportarNFeXML(edtChaveNfe.text())) return;
        Message::warning("NFe Importada ");
        accept();
    }));
    Botao(btnImprimir.action("&Imprimir", "imprimir", [this, &DMCTE] { DMCTE.ImprimirNfe(edtChaveNfe.text()); }));
    // A bar code reader ends with Enter, and the next nota may be read at once. "Importar" fetches a missing file.
    edtChaveNfe.onKey([this](int &key) {
        if (key != u'\r' || !TemArquivo()) return;
        key = 0;
        accept();
    });
    FormCreate();
}

QString TfrmInformeChaveNfe::Objecao(TDMCTE &DMCTE, const QString &chave)
{
    const QString digitos = SoNumeros(chave);
    const bool inteira = digitos.size() == 44;
    if (inteira && ModeloDaChave(digitos) != u"55") return "Esta chave não é de uma NFe (modelo 55)";
    if (DMCTE.NFe_Carregar(digitos)) return {};
    if (!inteira) return "A chave tem 44 dígitos. Aqui há " + QString::number(digitos.size()) + ": confira-a";
    if (DigitoChaveModulo11(digitos.first(43)) != DigitoDaChave(digitos))
        return "A chave tem um dígito errado: confira-a";
    const QString falta = QFile::exists(Arquivos::NFe(digitos)) ? "O Xml gravado está danificado, ou é de outra nota"
                                                                : "Xml Não Encontrado";
    // Who reads several has the next one in his hand by now.
    const QString nota = QString::number(NumeroDaChave(digitos));
    return falta + ": NFe " + nota + "\r\n\r\nO botão \"Importar\" busca o arquivo na Receita.";
}

bool TfrmInformeChaveNfe::TemArquivo() const { return m_DMCTE.NFe_Carregar(SoNumeros(edtChaveNfe.text())); }
