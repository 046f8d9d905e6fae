#include "mdfe/regras.h"

#include "base/rotinas.h"
#include "dfe/chave.h"
#include "dfe/configuracoes.h"

namespace mdfe {

namespace {

// The check digit is not compared.
bool chaveConfere(const TMDFe &mdfe)
{
    const TIde &ide = mdfe.Ide;
    const auto campo = [](int numero, int largura) { return QString::number(numero).rightJustified(largura, u'0'); };
    const QString campos =
        campo(ide.cUF, 2) + ide.dhEmi.toString(u"yyMM") + SoNumeros(mdfe.emit_.CNPJCPF).rightJustified(14, u'0', true)
        + ide.modelo + campo(ide.serie, 3) + campo(ide.nMDF, 9) + TpEmisParaCodigo(ide.tpEmis) + campo(ide.cMDF, 8);
    return mdfe.infMDFe.Id.mid(4, 43) == campos;
}

// Who carries its own goods on its own lorry is no kind of carrier.
bool transportadorIndevido(const TMDFe &mdfe)
{
    const TIde &ide = mdfe.Ide;
    const QString &dono = mdfe.rodo.veicTracao.prop.CNPJCPF;
    return ide.tpTransp != TTransportadorMDFe::ttNenhum && ide.tpEmit == TTpEmitenteMDFe::teTranspCargaPropria
           && ide.modal == TModalMDFe::moRodoviario && (dono.isEmpty() || dono == mdfe.emit_.CNPJCPF);
}

} // namespace

QString ErrosNasRegrasDeNegocios(const TMDFe &mdfe, const TWebServicesConf &servicos, TVersaoMDFe VersaoDF)
{
    const TIde &ide = mdfe.Ide;
    const TenderEmit &endereco = mdfe.emit_.enderEmit;
    const std::pair<bool, QStringView> regras[] = {
        {!CodigoNumericoPermitido(ide.cMDF, ide.nMDF), u"897-Rejeição: Código numérico em formato inválido "},
        {servicos.Ambiente != ide.tpAmb, u"252-Rejeição: Tipo do ambiente do MDF-e difere do ambiente do Web Service"},
        {QString::number(endereco.cMun).left(2) != QString::number(servicos.UFCodigo()),
         u"226-Rejeição: Código da UF do Emitente diverge da UF autorizadora"},
        {endereco.UF != servicos.UF(), u"247-Rejeição: Sigla da UF do Emitente difere da UF do Web Service"},
        {!chaveConfere(mdfe),
         u"227-Rejeição: Chave de Acesso do Campo Id difere da concatenação dos campos correspondentes"},
        {mdfe.infMDFe.Id.mid(6, 2) < u"12", u"666-Rejeição: Ano da chave de acesso é inferior a 2012"},
        {VersaoDF == TVersaoMDFe::ve300 && transportadorIndevido(mdfe),
         u"458-Rejeição: Tipo de transportador (tpTransp) não deve ser preenchido"},
    };
    QString erros;
    for (const auto &[violada, rejeicao] : regras)
        if (violada) erros += rejeicao + u"\r\n";
    if (erros.isEmpty()) return {};
    return u"Erro(s) nas regras de negócio do Manifesto: " + QString::number(ide.nMDF) + u"\r\n" + erros;
}

} // namespace mdfe
