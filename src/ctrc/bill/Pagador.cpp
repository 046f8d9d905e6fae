#include "ctrc/bill/Pagador.h"

#include "ctrc/bill/Anulacao.h"

namespace {

bool recebedorPaga(const DataSet &ctrc) { return QStringList{"P", "A"}.contains(ctrc.string("CONSIGNATARIO_FRETE")); }

} // namespace

Parte PartePagadora(const DataSet &ctrc) { return ParteDoTomador(ctrc.string("TOMADOR_SERVICO")); }

const DataSet &Pagador(const Conhecimento &ctrc)
{
    switch (PartePagadora(ctrc.linha)) {
    case Parte::Destinatario: return ctrc.destinatario;
    case Parte::Expedidor: return ctrc.clienteRedespacho;
    case Parte::Recebedor: return ctrc.recebedor;
    default: return ctrc.remetente;
    }
}

const DataSet &QuemRecebe(const Conhecimento &ctrc)
{
    return ctrc.recebedor.hasRow() && PartePagadora(ctrc.linha) != Parte::Recebedor ? ctrc.recebedor
                                                                                    : ctrc.destinatario;
}

std::optional<Objecao> FaltaPagador(const Conhecimento &ctrc)
{
    const Parte parte = PartePagadora(ctrc.linha);
    if (ctrc.linha.isNull("TOMADOR_SERVICO")) return Objecao{"TOMADOR_SERVICO", "Informe o tomador de serviço"};
    if (parte != Parte::Expedidor && ctrc.FaturaRedespacho() && ctrc.clienteRedespacho.hasRow())
        return Objecao{"TOMADOR_SERVICO", "O frete será faturado para o Expedidor / Redespacho.\r\n"
                                          "Escolha EXPEDIDOR como tomador de serviço, ou \"Não\" em \"Faturar\"."};
    if (parte == Parte::Expedidor && !ctrc.FaturaRedespacho())
        return Objecao{"FATURAR_PARA_REDESPACHO", "O redespacho deve ser cadastrado como um cliente para\r\n"
                                                  "ser possível gerar uma duplicata em seu nome.\r\n"
                                                  "Escolha \"Sim\" em \"Faturar\" e informe o cliente."};
    if (parte == Parte::Recebedor && !ctrc.recebedor.hasRow())
        return Objecao{"COD_CONSIGNATARIO", "Não foram informados os dados do tomador de serviço.\r\n"
                                            "É necessário informar os dados do consignatário."};
    return {};
}

Objecao SemTabela(const Conhecimento &ctrc)
{
    static constexpr struct
    {
        const char *coluna, *nome;
    } partes[] = {{"", ""},
                  {"COD_CLIENTE_ORIGEM", "cliente de origem"},
                  {"COD_CLIENTE_DESTINO", "cliente de destino"},
                  {"COD_CLIENTE_REDESPACHO", "Expedidor / Redespacho"},
                  {"COD_CONSIGNATARIO", "Recebedor / Consignatário"}};
    const auto &[coluna, nome] = partes[int(PartePagadora(ctrc.linha))];
    const DataSet &pagador = Pagador(ctrc);
    const QString cadastro =
        pagador.hasRow() ? "\r\n\r\nInforme-a no cadastro de " + pagador.string("RAZAOSOCIAL") : QString();
    return {coluna, QStringLiteral("Não foi definida uma tabela de cálculo para o %1").arg(nome) + cadastro};
}

void DefinePagador(const Conhecimento &ctrc)
{
    const Parte parte = PartePagadora(ctrc.linha);
    if (parte == Parte::Nenhuma) return;
    ctrc.linha.set("CIF_FOB", parte == Parte::Remetente || parte == Parte::Expedidor ? "C" : "F");
    ctrc.linha.set("COD_PAGADOR", Pagador(ctrc).value("COD_CLIENTE"));
}

void ConciliaPagador(DataSet &ctrc, const QString &escolhida)
{
    const auto muda = [&ctrc](const char *coluna, const QVariant &valor) {
        if (ctrc.value(coluna) != valor) ctrc.set(coluna, valor);
    };
    if (EhAnulacao(ctrc) && !ctrc.isNull("ANULAR_TOMADOR")) muda("TOMADOR_SERVICO", ctrc.value("ANULAR_TOMADOR"));
    const Parte parte = PartePagadora(ctrc);
    if (escolhida == u"TOMADOR_SERVICO") {
        if (parte == Parte::Recebedor && !recebedorPaga(ctrc)) muda("CONSIGNATARIO_FRETE", "A");
        if (parte != Parte::Recebedor && recebedorPaga(ctrc)) muda("CONSIGNATARIO_FRETE", "C");
    } else if (escolhida == u"CONSIGNATARIO_FRETE") {
        if (recebedorPaga(ctrc)) muda("TOMADOR_SERVICO", "RECEBEDOR");
        else if (parte == Parte::Recebedor) muda("TOMADOR_SERVICO", {});
    } else if (escolhida == u"FATURAR_PARA_REDESPACHO") {
        if (ctrc.flag("FATURAR_PARA_REDESPACHO")) muda("TOMADOR_SERVICO", "EXPEDIDOR");
        else if (parte == Parte::Expedidor) muda("TOMADOR_SERVICO", {});
    }
}
