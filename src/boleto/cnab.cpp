// The readers that banks share.
#include "base/rotinas.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"

namespace Boleto {

void Cnab240::leNumeroComum(T &titulo, QStringView campo)
{
    const B &banco = *titulo.BrBoleto.Banco;
    const QStringView numero = campo.mid(8, banco.TamanhoMaximoNossoNum);
    if (numero.contains(u' ')) return LeNumero(titulo, campo.left(banco.TamanhoMaximoNossoNum));
    titulo.setCarteira(campo.mid(1, banco.TamanhoCarteira).toString());
    LeNumero(titulo, numero);
}

void Cnab240::leCaracteristica(T &titulo, QStringView codigo)
{
    if (const int tipo = codigo.toInt(); tipo >= 1 && tipo <= 5) titulo.CaracTitulo = TBrCaracTitulo(tipo - 1);
}

void Cnab240::leConvenio(DadosRetorno &arquivo, QStringView numero)
{
    if (numero.toLongLong()) arquivo.Convenio = QString::number(numero.toLongLong());
}

void Cnab400::leAgenciaEConta(QStringView campo, const Destino &destino)
{
    const int conta = destino.banco.TamanhoConta;
    destino.arquivo.Agencia = campo.left(std::min(destino.banco.TamanhoAgencia, 4)).trimmed().toString();
    destino.arquivo.Conta = campo.mid(4, conta).trimmed().toString();
    destino.arquivo.ContaDigito = campo.mid(4 + conta, 1).toString();
}

void Cnab400::leNumeroComum(T &titulo, QStringView campo)
{
    LeNumero(titulo, campo.left(titulo.BrBoleto.Banco->TamanhoMaximoNossoNum));
}

void Cnab400::leNumeroDe11(T &titulo, QStringView campo)
{
    if (campo.contains(u' ')) return leNumeroComum(titulo, campo);
    LeNossoNumero(titulo, campo.left(11), campo.left(11).right(titulo.BrBoleto.Banco->TamanhoMaximoNossoNum));
}

QString Cnab400::convenio(const C &cedente) { return cedente.Convenio.trimmed(); }

bool Cnab400::convenioDe7(const C &cedente) { return convenio(cedente).size() > 6; }

QString Cnab400::enderecoComVirgulas(const S &sacado)
{
    return JuntaTextos({sacado.Logradouro.trimmed(), sacado.Numero.trimmed(), sacado.Complemento.trimmed()}, ", ");
}

const char16_t *Cnab400::tipoDoPagador(const S &s) { return s.Pessoa == pFisica ? u"01" : Empresa(s) ? u"02" : u"00"; }

void Cnab400::leConvenio(DadosRetorno &arquivo, QStringView numero)
{
    Cnab240::leConvenio(arquivo, numero);
    arquivo.CodigoCedente = arquivo.Convenio;
}

void Cnab400::leLiquidacao(T &titulo, QStringView codigo)
{
    if (!OcorrenciaEntre(titulo, {5, 6, 7, 8, 15, 46})) return;
    titulo.CodigoLiquidacao = codigo.toString();
    titulo.CodigoLiquidacaoDescricao = titulo.OcorrenciaOriginal.Descricao();
}

void Cnab400::leLiquidacaoSemZero(T &titulo, QStringView codigo)
{
    leLiquidacao(titulo, QString::number(codigo.toInt()));
}

void Cnab400::leMotivoDoComando(T &titulo, QStringView codigo)
{
    const int ocorrencia = titulo.OcorrenciaOriginal.CodigoBanco.toInt();
    if (ocorrencia >= 2 && ocorrencia <= 10) LeMotivo(titulo, codigo);
}

LeiauteRetorno Cnab400::retornoPorConvenio(const Leitura &tituloCurto, const Leitura &tituloDe7)
{
    const auto curto = [](const C &cedente, const DadosRetorno &) { return !convenioDe7(cedente); };
    const auto longo = [](const C &cedente, const DadosRetorno &) { return convenioDe7(cedente); };
    return {.arquivo = arquivoComConvenio,
            .segundaLinha = Cnab240::nada,
            .confere = ConfereTudo, // there is no document
            .detalhes = {{u'1', tituloCurto, true, curto}, {u'7', tituloDe7, true, longo}, {u'1', tituloDe7}}};
}

} // namespace Boleto
