#include "boleto/cooperativa.h"

#include "boleto/banks/bancos.h"
#include "boleto/cnab240.h"
#include "boleto/cnab400.h"
#include "boleto/codigobarras.h"

#include "base/rotinas.h"

namespace Boleto {

QString DigitoNossoNumero(const QString &Agencia, const QString &CodCedente, const QString &Numero)
{
    const auto parte = [](const QString &texto, int largura) {
        return texto.trimmed().rightJustified(largura, u'0').right(largura);
    };
    int soma = 0, posicao = 0;
    for (QChar c : parte(Agencia, 4) + parte(CodCedente, 10) + parte(Numero, 7)) {
        if (c < u'0' || c > u'9')
            throw EBrBoletoException(QStringLiteral("A agência (%1) e o código do cedente (%2) devem ter só números.")
                                         .arg(Agencia, CodCedente));
        static constexpr int pesos[] = {3, 1, 9, 7};
        soma += (c.unicode() - u'0') * pesos[posicao++ % 4];
    }
    const int digito = 11 - soma % 11;
    return QString::number(digito > 9 ? 0 : digito);
}

namespace {

constexpr Registro campoLivre(25, {
    {1, 1, numero<&T::Carteira>},
    {2, 4, numero<&C::Agencia>},
    {6, 2, numero<&T::Carteira>},
    {8, 7, numero<CodigoDoCedente>},
    {15, 8, numero<NumeroEDigito>},
    {23, 3, u"001"}});

constexpr Registro nossoNumero(20, {
    {1, 10, numero<NumeroEDigito>}, {11, 2, u"01"}, {13, 2, numero<&T::Carteira>}, {15, 1, u"1"}, {16, 5}});

// ---- The remittance -----------------------------------------------------------------------------------------------

QDate umaSemanaDepois(const T &titulo) { return titulo.Vencimento().addDays(7); }
QDate dataDaMulta(const T &titulo) { return TemMulta(titulo) ? umaSemanaDepois(titulo) : QDate(); }

const char16_t *tipoDoPagador(const S &sacado)
{
    return sacado.CNPJCPF.size() == 14 ? u"2" : sacado.CNPJCPF.size() == 11 ? u"1" : u"9";
}
QString cepInicio(const S &sacado) { return SoNumeros(sacado.CEP).left(5); }
QString cepFim(const S &sacado) { return SoNumeros(sacado.CEP).mid(5, 3); }

constexpr Registro arquivo = Cnab240::cabecalhoDoArquivo.com({
    {33, 20}, {58, 1, texto<&C::AgenciaDigito>}, {71, 1, texto<&C::ContaDigito>}, {72, 1, u"0"}, {103, 30, u"BANCOOB"},
    {192, 20}});

constexpr Registro lote = Cnab240::cabecalhoDoLote.com({
    {34, 20}, {59, 1, texto<&C::AgenciaDigito>}, {72, 1, texto<&C::ContaDigito>}, {73, 1}, {200, 8, data<&R::Hoje>}});

constexpr Registro segmentoP = Cnab240::segmentoP.com({
    {23, 1, texto<&C::AgenciaDigito>},
    {36, 1, texto<&C::ContaDigito>},
    {38, 10, numero<NumeroEDigito>}, {48, 2, u"01"}, {50, 2, numero<&T::Carteira>}, {52, 1, u"1"}, {53, 5},
    {58, 1, numero<&T::Carteira>}, {59, 1, u"0"}, {60, 1}, {61, 1, u"2"}, {62, 1, u"2"},
    {63, 15, texto<SeuNumeroOuDocumento>},
    {107, 2, u"02"},
    {109, 1, u"N"},
    {118, 1, u"1"}, {119, 8, data<umaSemanaDepois>},
    {224, 1, u"2"}, {225, 3, u"7"},
    {230, 10, numero<&C::Convenio>}});
constexpr Registro segmentoPDiviCred = segmentoP.com({{59, 1, u"1"}, {62, 1, u"1"}});

constexpr Registro segmentoQ = Cnab240::segmentoQ.com({
    {18, 1, texto<tipoDoPagador>},
    {74, 40, texto<&S::Logradouro>},
    {154, 1, u"2"}, {155, 15, digitos<&C::CNPJCPF>}, {170, 40, texto<&C::Nome>}});

constexpr Registro segmentoQ1 = Cnab240::segmentoQ.com({
    {14, 2, u"Q1"},
    {18, 1, texto<tipoDoPagador>},
    {34, 50, texto<&S::NomeSacado>},
    {84, 22, zeros}, {106, 1, u"N"}, {107, 42, zeros},
    {149, 50}, {199, 3, zeros}, {202, 20}, {222, 17, zeros}, {239, 2}});

constexpr Registro segmentoQ2 = Cnab240::segmentoQ.com({
    {14, 2, u"Q2"},
    {18, 8, u"00000001"},
    {26, 40, texto<&S::Logradouro>}, {66, 16}, {82, 1, u"S"}, {83, 20},
    {103, 30, texto<&S::Bairro>},
    {133, 40, texto<&S::Cidade>},
    {173, 5, numero<cepInicio>}, {178, 3, numero<cepFim>},
    {181, 2, texto<&S::UF>},
    {183, 3, zeros}, {186, 20}, {206, 7, zeros}, {213, 28}});

constexpr Registro segmentoR = Cnab240::segmentoR.com({
    {66, 1, escolha<TemMulta, u'2', u'0'>}, {67, 8, data<dataDaMulta>},
    {100, 80},
    {231, 1, u"2"}});

constexpr Registro segmentoS = Cnab240::segmentoR.com({{14, 1, u"S"}, {18, 1, u"3"}, {19, 222}});

constexpr Registro trailerDoLote = Cnab240::trailerDoLote.com({
    {24, 6, numero<&R::Titulos>}, {30, 17, valor<&R::Total>}, {47, 70, zeros}, {117, 124}});
constexpr Registro trailerDoArquivo = Cnab240::trailerDoArquivo.com({{9, 9, zeros}});

const LeiauteRemessa remessaSicoob{.inicio = {arquivo, lote},
                                   .titulo = {segmentoP, segmentoQ, segmentoR, segmentoS},
                                   .fim = {trailerDoLote, trailerDoArquivo},
                                   .letras = Ajustadas};
const LeiauteRemessa remessaDiviCred{.inicio = {arquivo, lote},
                                     .titulo = {segmentoPDiviCred, segmentoQ1, segmentoQ2, segmentoR, segmentoS},
                                     .fim = {trailerDoLote, trailerDoArquivo},
                                     .letras = Ajustadas};

// ---- The return file ----------------------------------------------------------------------------------------------

constexpr Ocorrencia ocorrencias[] = {
    {0, toTipoOcorrenciaNenhum, u"Sem Codigo do comando movimento"},
    {2, toRetornoRegistroConfirmado, u"Confirmação Entrada Título"},
    {3, toRetornoComandoRecusado, u"Comando Recusado"},
    {4, toRetornoTransferenciaCarteiraEntrada, u"Transferência de Carteira - Entrada"},
    {5, toRetornoLiquidadoSemRegistro, u"Liquidação Sem Registro"},
    {6, toRetornoLiquidado, u"Liquidação Normal"},
    {9, toRetornoBaixaSimples, u"Baixa de Título"},
    {10, toRetornoBaixaSolicitada, u"Baixa Solicitada"},
    {11, toRetornoTituloEmSer, u"Títulos em Ser"},
    {12, toRetornoAbatimentoConcedido, u"Abatimento Concedido"},
    {13, toRetornoAbatimentoCancelado, u"Abatimento Cancelado"},
    {14, toRetornoVencimentoAlterado, u"Alteração de Vencimento"},
    {15, toRetornoLiquidadoEmCartorio, u"Liquidação em Cartório"},
    {19, toRetornoRecebimentoInstrucaoProtestar, u"Confirmação Instrução Protesto"},
    {20, toRetornoDebitoEmConta, u"Débito em Conta"},
    {21, toRetornoNomeSacadoAlterado, u"Alteração de nome do Sacado"},
    {22, toRetornoEnderecoSacadoAlterado, u"Alteração de endereço Sacado"},
    {23, toRetornoEncaminhadoACartorio, u"Encaminhado a Protesto"},
    {24, toRetornoRecebimentoInstrucaoSustarProtesto, u"Sustar Protesto"},
    {25, toRetornoJurosDispensados, u"Dispensar Juros"},
    {26, toRetornoInstrucaoRejeitada, u"Instrução Rejeitada"},
    {27, toRetornoDadosAlterados, u"Confirmação Alteração Dados"},
    {28, toRetornoManutencaoTituloVencido, u"Manutenção Título Vencido"},
    {30, toRetornoAlteracaoDadosRejeitados, u"Alteração Dados Rejeitada"},
    {96, toRetornoDespesasProtesto, u"Despesas de Protesto"},
    {97, toRetornoDespesasSustacaoProtesto, u"Despesas de Sustação de Protesto"},
    {98, toRetornoDebitoCustasAntecipadas, u"Despesas de Custas Antecipadas"}};
constexpr Codigos codigos{{}, ocorrencias, {}};

// Invoices are settled by these: an amount, a code or a date that can't be read isn't nothing.
void exige(bool certo, QStringView campo)
{
    if (!certo) throw EBrBoletoException(QStringLiteral("Valor inválido no arquivo de retorno: %1").arg(campo));
}
template <auto alvo> void algarismos(QStringView campo, const Destino &destino)
{
    para<alvo>(campo, destino);
    exige(SoDigitos(campo), campo);
}
template <auto alvo> void dia(QStringView campo, const Destino &destino) // zeros and blanks are no date
{
    exige(campo == u"000000" || campo.trimmed().isEmpty() || Lido::como<QDate>(campo).isValid(), campo);
    para<alvo>(campo, destino);
}

void ocorrencia(QStringView campo, const Destino &destino) // blanks are none, as 00 is
{
    algarismos<LeOcorrencia>(campo.trimmed().isEmpty() ? QStringView(u"00") : campo, destino);
}

const Leitura arquivoLido = {
    {32, 9, aparado<&DadosRetorno::CodigoCedente>},
    {95, 6, para<&DadosRetorno::DataArquivo>},
    {101, 7, para<&DadosRetorno::NumeroArquivo>}};

const Leitura titulo = {
    {63, 11, para<LeNumero<>>},
    {109, 2, ocorrencia},
    {111, 6, dia<&T::DataOcorrencia>},
    {117, 10, para<&T::SeuNumero>},
    {147, 6, dia<&T::setVencimento>},
    {153, 13, algarismos<&T::setValorDocumento>},
    {176, 6, dia<&T::DataCredito>},
    {182, 7, algarismos<&T::ValorDespesaCobranca>},
    {241, 13, algarismos<&T::ValorDesconto>},
    {254, 13, algarismos<&T::ValorRecebido>},
    {267, 13, algarismos<&T::ValorMoraJuros>}};

const LeiauteRetorno retorno{
    .arquivo = arquivoLido,
    .segundaLinha = Cnab240::nada,
    .confere = [](const B &banco, const DadosRetorno &arquivo) {
        const int deles = arquivo.CodigoCedente.toInt(), nosso = banco.BrBoleto.Cedente.CodigoCedente.toInt();
        if (deles != nosso)
            throw EBrBoletoException(
                QStringLiteral("O arquivo é do código de cedente %1, e o convênio tem o %2").arg(deles).arg(nosso));
    },
    .detalhes = {{u'1', titulo}}};

// ---- The bank -----------------------------------------------------------------------------------------------------

const DadosBanco dados{.Numero = 756,
                       .Nome = QStringLiteral("SICOOB"),
                       .TamanhoMaximoNossoNum = 11,
                       .TamanhoConta = 12,
                       .exigeAgenciaDigito = false,
                       .exigeContaDigito = false,
                       .LayoutVersaoArquivo = 81,
                       .LayoutVersaoLote = 40,
                       .campoLivre = &campoLivre,
                       .retorno400 = &retorno,
                       .codigos400 = &codigos};

class Cooperativa : public TBrBancoClass
{
public:
    Cooperativa(TBrBoleto &boleto, const LeiauteRemessa &remessa) : TBrBancoClass(boleto, dados)
    {
        remessa240 = &remessa;
    }

    QString CalcularDigitoVerificador(const TBrTitulo &titulo) const override
    {
        return DigitoNossoNumero(BrBoleto.Cedente.Agencia(), BrBoleto.Cedente.CodigoCedente, titulo.NossoNumero());
    }

    QString MontarCampoNossoNumero(const TBrTitulo &titulo) const override
    {
        return Monta(nossoNumero, titulo);
    }

    QString MontarCampoCodigoCedente(const TBrTitulo &) const override
    {
        return BrBoleto.Cedente.Agencia() + u'/' + BrBoleto.Cedente.CodigoCedente;
    }
};

} // namespace

std::unique_ptr<TBrBancoClass> criaCooperativaSicoob(TBrBoleto &boleto)
{
    return std::make_unique<Cooperativa>(boleto, remessaSicoob);
}

std::unique_ptr<TBrBancoClass> criaCooperativaDiviCred(TBrBoleto &boleto)
{
    return std::make_unique<Cooperativa>(boleto, remessaDiviCred);
}

TBrTipoCobranca CobrancaCooperativa(const QString &PadraoRemessa)
{
    return PadraoRemessa == u"Remessa CNAB 240 Sicoob"     ? cobCooperativaSicoob
           : PadraoRemessa == u"Remessa CNAB 240 DiviCred" ? cobCooperativaDiviCred
                                                           : cobNenhum;
}

DadosBancarios GeraDadosBancariosDuplicata(const QString &PadraoRemessa, int CodDuplicata, Money Valor,
                                           QDate Vencimento, const QString &Agencia, const QString &CodCedente,
                                           const QString &Carteira)
{
    const TBrTipoCobranca cobranca = CobrancaCooperativa(PadraoRemessa);
    if (cobranca == cobNenhum) return {};
    TBrBoleto boleto;
    boleto.Banco.setTipoCobranca(cobranca);
    boleto.Cedente.setAgencia(Agencia);
    boleto.Cedente.CodigoCedente = CodCedente;
    TBrTitulo &titulo = boleto.CriarTituloNaLista();
    titulo.NumeroDocumento = QString::number(CodDuplicata);
    titulo.setCarteira(Carteira);
    titulo.setNossoNumero(titulo.NumeroDocumento);
    titulo.setVencimento(Vencimento);
    titulo.setValorDocumento(Valor);
    const QString barras = boleto.Banco->MontarCodigoBarras(titulo);
    return {boleto.Banco->MontarCampoNossoNumero(titulo), MontarLinhaDigitavel(barras, QLatin1String("  ")), barras};
}

} // namespace Boleto
