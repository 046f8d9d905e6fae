// The codes of the two Uniprime banks: Bradesco's, but for a few texts.
#pragma once

#include "boleto/banks/codigosComuns.h"

namespace Boleto::Uniprime {

inline constexpr Motivo baixaRejeitada[] = {
    {42, u"42-Codigo para baixa/devolucao invalido"}};

inline constexpr Motivo comandoRecusado[] = {
    {28, u"28-Código de desconto inválido"}};

inline constexpr Motivo tarifas[] = {
    {13, u"13-Tarifa titulo pago no Uniprime"},
    {110, u"110-Tarifa reg/pagto Uniprime"}};

inline constexpr Motivos motivos[] = {
    {{toRetornoRegistroConfirmado}, Comuns::entradaDesconhecida, Motivos::Segue},
    {{toRetornoBaixaRejeitada}, baixaRejeitada, Motivos::Segue},
    {{toRetornoComandoRecusado}, comandoRecusado, Motivos::Segue},
    {{toRetornoDebitoTarifas}, tarifas, Motivos::Segue}};

inline constexpr Motivo entradaNortePR[] = {
    {27, u"27-Valor/taxa de juros mora inválido"},
    {76, u"76 - Outros Motivos"}};

inline constexpr Motivo tarifasNortePR[] = {
    {13, u"13-Tarifa titulo pago no banco cedente"}};

inline constexpr Motivo recusaNortePR[] = {
    {45, u"Nome do pagador nao informado"}};

inline constexpr Motivos motivosNortePR[] = {
    {{toRetornoRegistroConfirmado}, entradaNortePR, Motivos::Segue},
    {{toRetornoDebitoTarifas}, tarifasNortePR, Motivos::Segue},
    {{toRetornoRegistroRecusado}, recusaNortePR, Motivos::Segue}};

inline constexpr Codigos codigos400{
    .movimentos = Bradesco::movimentos400, .ocorrencias = Bradesco::ocorrencias400, .motivos = motivos,
    .comuns = Bradesco::ocorrencias, .motivosComuns = Bradesco::motivos, .movimentosLidos = Bradesco::movimentosLidos};

inline constexpr Codigos codigos240{
    .movimentos = Bradesco::movimentos400, .ocorrencias = Bradesco::ocorrencias240, .motivos = motivos,
    .comuns = Bradesco::ocorrencias, .motivosComuns = Bradesco::motivos, .movimentosLidos = Bradesco::movimentosLidos};

inline constexpr Codigos codigosNortePR400{
    .movimentos = Bradesco::movimentos400, .ocorrencias = Bradesco::ocorrencias400, .motivos = motivosNortePR,
    .comuns = Bradesco::ocorrencias, .motivosComuns = Bradesco::motivos, .movimentosLidos = Bradesco::movimentosLidos};

inline constexpr Codigos codigosNortePR240{
    .movimentos = Bradesco::movimentos400, .ocorrencias = Bradesco::ocorrencias240, .motivos = motivosNortePR,
    .comuns = Bradesco::ocorrencias, .motivosComuns = Bradesco::motivos, .movimentosLidos = Bradesco::movimentosLidos};

} // namespace Boleto::Uniprime
