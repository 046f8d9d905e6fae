#include "mdfe/impressor.h"

#include "mdfe/componente.h"

namespace mdfe {

void TBrMDFeDAMDFeClass::setBrMDFe(TBrMDFe *componente) { Ligacao.ligar(componente); }

QString TBrMDFeDAMDFeClass::EnderecoDeConsulta(const TMDFe &documento) const
{
    try {
        return BrMDFe() ? BrMDFe()->GetURLConsulta(documento.Ide.cUF, documento.Ide.tpAmb) : QString();
    } catch (const EBrDFeException &) {
        return {};
    }
}

QString TBrMDFeDAMDFeClass::AjustarPastaPDF(const QString &pasta) const
{
    TBrMDFe *componente = BrMDFe();
    if (!componente || componente->Manifestos.Count() == 0) return pasta;
    const TMDFe &primeiro = componente->Manifestos[0].MDFe;
    const QDate dia = componente->Configuracoes.Arquivos.EmissaoPathDFe ? primeiro.Ide.dhEmi.date() : QDate();
    const QString nome = componente->GetNomeModeloDFe();
    return componente->GetPath(pasta, nome, primeiro.emit_.CNPJCPF, primeiro.emit_.IE, dia, nome);
}

} // namespace mdfe
