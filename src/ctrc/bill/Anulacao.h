// The freight of an annulment. It takes back what the authority has of another CT-e, so value and tax are that one's, to
// the cent, whatever tables and tax rules say by now.
#pragma once

#include "ctrc/bill/Conhecimento.h"
#include "pricing/Frete.h"

#include <optional>

constexpr int cfopDeAnulacoes = 206; // within the state 5206, and so on

bool EhAnulacao(const DataSet &ctrc);
// The number of a complement of this bill, which goes on being charged when the bill is annulled; empty without.
QString ComplementoDe(const QVariant &ctrc, const QVariant &filial);
// Who pays the annulled bill, when the annulment names somebody else; empty otherwise.
QString OutroPagadorDoAnulado(const Conhecimento &ctrc);
// Of an annulment, or a replacement that charges otherwise: the invoice with which the former bill is paid all the same.
QString AindaCobrado(const DataSet &ctrc);
// Of a replacement that was cancelled or deleted: the annulment that keeps the former bill from being charged, too.
QString SemSubstituto(const DataRow &desfeito);
// Whether a cancelled bill was declared, and which others it leaves in force or without use.
void AvisaDoCancelado(const DataSet &ctrc);
std::optional<Objecao> CalculaAnulacao(const Conhecimento &ctrc, ComposicaoFrete &composicao);
