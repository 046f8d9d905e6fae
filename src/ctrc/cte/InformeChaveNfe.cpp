#include "ctrc/cte/InformeChaveNfe.h"

#include "base/rotinas.h"
#include "issuing/DMCTE.h"

TfrmInformeChaveNfe::TfrmInformeChaveNfe(TDMCTE &DMCTE)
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
    edtChaveNfe.onKey([this, &DMCTE](int &key) {
        if (key != u'\r' || !DMCTE.NFe_Carregar(SoNumeros(edtChaveNfe.text()))) return;
        key = 0;
        accept();
    });
    FormCreate();
}
