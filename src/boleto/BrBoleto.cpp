#include "boleto/BrBoleto.h"

#include "base/clock.h"
#include "base/paths.h"
#include "base/wholefile.h"
#include "boleto/remessa.h"

#include <QDir>

namespace Boleto {

TBrTitulo &TBrBoleto::CriarTituloNaLista() { return ListadeBoletos.emplace_back(*this, Clock::today()); }

void TBrBoleto::ChecarDadosObrigatorios() const
{
    using Fonte::exigido, Fonte::falta;
    exigido(Cedente.Nome, u"Nome do cedente não informado");
    exigido(Cedente.Conta(), falta<&C::Conta>);
    if (Banco->exigeContaDigito) exigido(Cedente.ContaDigito, falta<&C::ContaDigito>);
    exigido(Cedente.Agencia(), falta<&C::Agencia>);
    if (Banco->exigeAgenciaDigito) exigido(Cedente.AgenciaDigito, falta<&C::AgenciaDigito>);
}

QString TBrBoleto::GerarRemessa(int NumeroRemessa)
{
    if (ListadeBoletos.empty()) throw EBrBoletoException(QStringLiteral("Lista de Boletos está vazia"));
    const QString pasta = Paths::real(DirArqRemessa);
    if (!QDir().mkpath(pasta)) throw EBrBoletoException(QStringLiteral("Diretório inválido:\r\n") + DirArqRemessa);

    const QString nome = NomeArqRemessa.isEmpty() ? Banco->CalcularNomeArquivoRemessa() : NomeArqRemessa;
    WholeFile arquivo(QDir(pasta).filePath(Paths::fileName(nome)));
    if (arquivo.open(QIODevice::WriteOnly)) GerarRemessaStream(NumeroRemessa, arquivo);
    if (!arquivo.commit()) throw EBrBoletoException(arquivo.errorString());
    return arquivo.fileName();
}

void TBrBoleto::GerarRemessaStream(int NumeroRemessa, QIODevice &saida) const
{
    if (ListadeBoletos.empty()) throw EBrBoletoException(QStringLiteral("Lista de Boletos está vazia"));
    ChecarDadosObrigatorios();
    const LeiauteRemessa *leiaute = Banco->leiauteRemessa();
    if (!leiaute)
        throw EBrBoletoException(QStringLiteral("CNAB %1 não implementado para o banco %2.")
                                     .arg(LayoutRemessa == c240 ? 240 : 400)
                                     .arg(Banco->Nome));
    Remessa(*this, *leiaute, NumeroRemessa, saida).escreve();
}

TBrTipoCobranca TBrBoleto::GetTipoCobranca(int NumeroBanco, const QString &Carteira)
{
    static constexpr struct
    {
        short numero;
        TBrTipoCobranca tipo;
    } bancos[] = {
        {1, cobBancoDoBrasil},    {3, cobBancoDaAmazonia},  {4, cobBancoDoNordeste}, {8, cobSantander},
        {21, cobBanestes},        {25, cobBancoAlfa},       {33, cobSantander},      {41, cobBanrisul},
        {47, cobBanese},          {70, cobBRB},             {77, cobBancoInter},     {84, cobUniprimeNortePR},
        {85, cobBancoCECRED},     {91, cobUnicredRS},       {97, cobCrediSIS},       {99, cobUniprime},
        {104, cobCaixaEconomica}, {133, cobBancoCresol},    {136, cobUnicredES},     {208, cobBTGPactual},
        {212, cobBancoOriginal},  {218, cobBS2},            {237, cobBradesco},      {246, cobBancoABCBrasil},
        {274, cobMoneyPlus},      {336, cobBancoC6},        {341, cobItau},          {353, cobSantander},
        {389, cobBancoMercantil}, {399, cobHSBC},           {422, cobBancoSafra},    {633, cobBancoRendimento},
        {637, cobBancoSofisaSantander}, {643, cobBancoPine}, {707, cobDaycoval},     {745, cobCitiBank},
        {748, cobSicred},         {756, cobBancoob}};
    for (const auto &banco : bancos)
        if (banco.numero == NumeroBanco)
            return banco.tipo == cobBancoPine && Carteira.toInt() == 9 ? cobBancoPineBradesco : banco.tipo;
    throw EBrBoletoException(
        QStringLiteral("Erro ao configurar o tipo de cobrança.\r\nNúmero do Banco inválido: %1").arg(NumeroBanco));
}

} // namespace Boleto
