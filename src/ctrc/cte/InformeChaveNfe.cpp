#include "ctrc/cte/InformeChaveNfe.h"

#include "base/rotinas.h"
#include "issuing/DMCTE.h"

TfrmInformeChaveNfe::TfrmInformeChaveNfe(TDMCTE &DMCTE) : m_DMCTE(DMCTE)
{
    Titulo("Informe a Chave da NF-e");
    Conteudo.row(edtChaveNfe.label("Faça a leitura do código de barras da NF-e ou digite manualmente").width(56));
    Botao(btnImportarPorXML.hint("Importar dados por XML").action("Importar", "importar", [this] {
        if (!m_DMCTE.ImportarNFeXML(edtChaveNfe.text())) return;
        Message::warning("NF-e importada");
        accept();
    }));
    Botao(btnImprimir.action("&Imprimir", "imprimir", [this] { m_DMCTE.ImprimirNfe(edtChaveNfe.text()); }));
    // A bar code reader ends with Enter, and the next nota may be read at once.
    edtChaveNfe.onKey([this](int &key) {
        if (key != u'\r') return;
        key = 0;
        if (Carrega()) accept();
        else btnImportarPorXML.setFocus(); // which fetches a missing file
    });
    FormCreate();
}

bool TfrmInformeChaveNfe::Carrega() { return m_DMCTE.NFe_Carregar(SoNumeros(edtChaveNfe.text())); }

void TfrmInformeChaveNfe::BtGravarClick()
{
    if (Carrega()) accept();
    else edtChaveNfe.refuse("XML não encontrado.\r\n\r\nO botão \"Importar\" busca o arquivo na Receita.");
}
