// The CNAB 400 files that Banestes and Banese have alike.
#pragma once

#include "boleto/cnab400.h"

namespace Boleto::Asbace {

inline bool bancoImprime(const C &c) { return c.ResponEmissao != tbCliEmite && c.ResponEmissao != tbBancoNaoReemite; }
inline const char16_t *emissao(const C &cedente) { return bancoImprime(cedente) ? u"0000021" : u"0050101"; }
inline QString carteira(const T &titulo) { return QString::number(titulo.Carteira().toInt()); }

// "P6" and the days to the protest, or the title's two instructions.
inline QString primeiraInstrucao(const T &t) { return DiasAteOProtesto(t) ? QStringLiteral("P6") : t.Instrucao1; }
inline void segundaInstrucao(Linha &linha, const Origem &origem)
{
    const int dias = DiasAteOProtesto(*origem.titulo);
    dias ? linha.numero(dias) : linha.zerosAntes(origem.titulo->Instrucao2);
}

// All but the account, the number and the kind of interest.
inline constexpr Registro titulo400 = Cnab400::detalhe.com({
    {73, 1, numero<TemMulta>}, {74, 9, valor<PercentualDaMulta>},
    {89, 4, zeros},
    {93, 1, texto<TipoDoAvalistaComDocumento>}, {94, 14, digitos<&A::CNPJCPF>},
    {108, 1, texto<carteira>},
    {127, 3, zeros}, {130, 10, valor<&T::ValorDocumento>},
    {143, 7, texto<emissao>},
    {150, 1, texto<DefineAceite>},
    {157, 2, zerosAntes<primeiraInstrucao>}, {159, 2, segundaInstrucao},
    {161, 1}, {162, 12, valor<&T::ValorMoraJuros>},
    {275, 40, texto<RuaENumeroJuntos>},
    {352, 40, texto<Mensagem<0>>},
    {392, 3, zeros}});

// ---- Return files -------------------------------------------------------------------------------------------------

inline bool contaComDigito(const B &banco, const DadosRetorno &arquivo) // as our own files have it
{
    return arquivo.Conta.toLongLong() == ContaEDigito({banco.BrBoleto}).toLongLong();
}

inline void confere(const B &banco, const DadosRetorno &arquivo)
{
    ConfereInscricao(banco, arquivo);
    if (!contaComDigito(banco, arquivo))
        ConfereNumero(arquivo.Conta, banco.BrBoleto.Cedente.Conta(),
                      QStringLiteral("Agência/conta do arquivo inválida"));
}

inline void leEspecie(T &titulo, QStringView codigo) // 20 more when the bank printed the slip
{
    static constexpr Par especies[] = {{u"DM", u"1"}, {u"NP", u"2"},  {u"NS", u"3"}, {u"CS", u"4"},
                                       {u"RC", u"5"}, {u"LC", u"10"}, {u"DS", u"11"}};
    const int numero = codigo.toInt();
    LeEspeciePor(especies, titulo, QString::number(numero > 20 ? numero - 20 : numero),
                 codigo.trimmed().isEmpty() ? u"99" : u"DV");
}

inline void leMotivos(T &titulo, QStringView codigos) // every place is listed; an empty one as "00", without a text
{
    for (; !codigos.isEmpty(); codigos = codigos.mid(2)) {
        if (NumeroDoCodigo(codigos.left(2).trimmed())) LeMotivo(titulo, codigos.left(2));
        else titulo.MotivoRejeicaoComando << QStringLiteral("00");
    }
}

inline const Leitura arquivo = {
    {27, 11, aparado<&DadosRetorno::Conta>},
    {47, 30, aparado<&DadosRetorno::Nome>},
    {95, 6, para<&DadosRetorno::DataArquivo>}};

inline const Leitura tituloLido = Cnab400::titulo.sem({para<&T::ValorOutrasDespesas>}).com({
    {63, 8, para<LeNumero<>>},
    {83, 2, para<&T::CodigoLiquidacao>},
    {108, 1, para<&T::setCarteira>},
    {111, 6, para<&T::DataCredito>},
    {111, 6, para<&T::DataBaixa>},
    {156, 10, para<&T::setValorDocumento>},
    {174, 2, para<leEspecie>}});

} // namespace Boleto::Asbace
