// Lists dispatch notes, on paper or as CSV.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloRelatorio.h"
#include "operations/DocumentoOuCei.h"
#include "ui/files.h"

namespace {

constexpr auto minutas = R"(
    select M.COD_MINUTA_DESPACHO, M.COD_FILIAL, M.DATA, M.DESTINATARIO_NOME, M.REMETENTE_NOME,
           trim(case M.CIF_FOB when 'C' then 'Cif' when 'F' then 'Fob' when '' then 'x' end) as CIF_FOB,
           M.VALOR_TOTAL, F.APELIDO, U.NOME as USUARIO
    from MINUTAS_DESPACHO M
    join FILIAL F on F.COD_FILIAL = M.COD_FILIAL
    left join USUARIO U on U.COD_USUARIO = M.COD_USUARIO
    order by M.COD_MINUTA_DESPACHO)";

} // namespace

class TfrmRelatorioMinuta : public TfrmModeloRelatorio
{
public:
    TfrmRelatorioMinuta()
    {
        Titulo("Relatório de Minutas");
        Botao(btnCsv.action("Exportar", "exportar", [this] { btnCsvClick(); }));
        Conteudo.row(edtNumeroInicio.label("Numeração").columns(6), edtNumeroFim.label("Até").columns(6))
            .row(edtDataInicio.label("Data Emissão").columns(6), edtDataFim.label("Até").columns(6))
            .row(edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").label("Filial"))
            .row(edtRemetente.label("Cliente de origem (CNPJ/CPF)").columns(6),
                 edtDestinatario.label("Cliente de destino (CNPJ/CPF)").columns(6));
        filtros.igual(edtFilial, "M.COD_FILIAL", "Filial %1")
            .periodo(edtDataInicio, edtDataFim, "M.DATA", " Data entre %1 e %2")
            .periodo(edtNumeroInicio, edtNumeroFim, "M.COD_MINUTA_DESPACHO", " Número entre %1 e %2")
            .igual(edtRemetente, "M.REMETENTE_CNPJ", " Remetente %1")
            .igual(edtDestinatario, "M.DESTINATARIO_CNPJ", " Destinatário %1");
        FormCreate();
    }

    void btnCsvClick()
    {
        if (!Confere()) return;
        if (Abre(qrRelat, minutas).isEmpty()) return Message::warning(semResultado);
        const QString arquivo = FileDialog::save({}, {}, QStringLiteral("Arquivos CSV (*.csv)"));
        if (arquivo.isEmpty()) return;
        GravaCSV(qrRelat, arquivo);
        Message::information("Concluído");
    }

    QUERIES(qrFilial)
    CONTROLS(NumberEdit, edtNumeroInicio, edtNumeroFim)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(DocumentoOuCei, edtRemetente, edtDestinatario)
    CONTROLS(Button, btnCsv)

protected:
    Listagem Escolhida() override
    {
        return {.titulo = "Minutas de Despacho", .modelo = "operations/minutas", .sql = minutas};
    }

    bool Confere() override
    {
        constexpr auto informa = Message::Kind::Information;
        for (NumberEdit *numero : {&edtNumeroInicio, &edtNumeroFim})
            if (!numero->problem().isEmpty()) return numero->refuse("O valor informado não é válido");
        const auto falta = [](Edit &campo, const Edit &outro) { return campo.isEmpty() && !outro.isEmpty(); };
        if (falta(edtDataFim, edtDataInicio)) return edtDataFim.refuse("Informe a data final");
        if (falta(edtDataInicio, edtDataFim)) return edtDataInicio.refuse("Informe a data inicial");
        if (falta(edtNumeroFim, edtNumeroInicio)) return edtNumeroFim.refuse("Informe a numeração final", informa);
        if (falta(edtNumeroInicio, edtNumeroFim)) return edtNumeroInicio.refuse("Informe a numeração inicial", informa);
        return TfrmModeloRelatorio::Confere();
    }
};
REGISTER_FORM(TfrmRelatorioMinuta);
