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
    if (ListadeBoletos.empty()) throw EBrBoletoException(QStringLiteral("Lista de boletos está vazia"));
    ChecarDadosObrigatorios();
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
    if (ListadeBoletos.empty()) throw EBrBoletoException(QStringLiteral("Lista de boletos está vazia"));
    ChecarDadosObrigatorios();
    const LeiauteRemessa *leiaute = Banco->leiauteRemessa();
    if (!leiaute)
        throw EBrBoletoException(QStringLiteral("CNAB %1 não implementado para o banco %2.")
                                     .arg(LayoutRemessa == c240 ? 240 : 400)
                                     .arg(Banco->Nome));
    Remessa(*this, *leiaute, NumeroRemessa, saida).escreve();
}

} // namespace Boleto
