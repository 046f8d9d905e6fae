// Changes of mind: a clerk changes fields by lot in one window, back and forth, before and after the save. What is
// saved must be the bill that somebody gets who types at once what stands on the screen. MUDANCAS=N draws N bills.
#include "conhecimentos.h"

#include <QRandomGenerator>

namespace {

constexpr auto cpfMarina = "90020030053";
constexpr int anulado = 1; // the number of a bill that can be annulled or replaced

struct Mudancas : Conhecimentos
{
    QRandomGenerator sorte;
    QStringList passos;
    bool digitouTotal = false; // and has not had it calculated since
    int outrasNotas = 0;       // beside the one with which a bill begins

    Mudancas()
    {
        const QVariant chave = NotaDeTeste().chave();
        novoCtrc(anulado, {{"PROTOCOLO_TRANSMISSAO", "135"},
                           {"CHAVE_ACESSO", chave},
                           {"VALOR_TOTAL", 1000},
                           {"BASE_CALCULO", 1000},
                           {"VALOR_ICMS", 120},
                           {"VALOR_OUTROS", 8},
                           {"TIPO_CALCULO", "M"}});
        parametros("NUMERO = 1");
        Message::setShower([](const Message::Box &caixa) { // `disse` puts the former one back
            for (const char *confirma : {"Deseja continuar com o cadastro", "cliente de origem"})
                if (caixa.text.contains(confirma)) return Yes;
            return caixa.standard;
        });
    }
    template <class T> T um(std::initializer_list<T> todos) { return todos.begin()[sorte.bounded(int(todos.size()))]; }
    QString tipo() { return tela().TbPrincipal.string("TIPO_CTRC"); }

    void poe(const char *coluna, const QVariant &valor)
    {
        passos << QString(coluna) + '=' + valor.toString();
        if (campo(tela(), coluna).isWritable()) digita(tela(), {{coluna, valor}});
    }
    void poe(CampoDeParte &parte, const QString &documento)
    {
        passos << parte.name() + '=' + documento;
        documento.isEmpty() ? parte.Limpa() : void(digitaParte(parte, documento));
    }
    void calcula()
    {
        passos << "Calcular";
        if (tela().btnCalcularClick()) digitouTotal = false;
    }
    void escolheTipo(const QString &escolhido)
    {
        poe("TIPO_CTRC", escolhido);
        if (escolhido == u"NORMAL") return;
        poe("ANULAR_COD", anulado);
        if (tela().edtCodCteAnularExit() && escolhido == u"ANULAÇÃO") calcula(); // as leaving the field does
    }
    void muda()
    {
        switch (sorte.bounded(15)) {
        case 0: return poe(tela().edtCnpjOrigem, um({cnpjAlvorada, cnpjValeVerde, cpfMarina}));
        case 1: return poe(tela().edtCnpjDestino, um({cnpjValeVerde, cnpjBoaSerra, cpfMarina}));
        case 2: return poe(tela().edtCnpjConsignatario, um({"", cnpjBoaSerra, cpfMarina}));
        case 3: return poe("FATURAR_PARA_REDESPACHO", um({"T", "F"}));
        case 4: return poe(tela().edtCnpjRedespacho, um({"", cnpjRioManso}));
        case 5: return poe("TOMADOR_SERVICO", um({"REMETENTE", "DESTINARIO", "EXPEDIDOR", "RECEBEDOR"}));
        case 6: return poe("CONSIGNATARIO_FRETE", um({"P", "A", "C"}));
        case 7: return poe("COD_ROTA", um({1, 3, 4}));
        case 8: return poe("PESO_CUBADO", um({0, 900}));
        case 9: return poe("VALOR_OUTROS", um({0, 15}));
        case 10: return poe("COD_ESPECIE_MERCADORIA", um({1, 2}));
        case 11: digitouTotal |= tela().edtTotalFrete.isWritable(); return poe("VALOR_TOTAL", um({"150", "777,77"}));
        case 12: return poe("TIPO_SERVICO", um({"NORMAL", "Subcontratação", "Redespacho", "Redespacho Intermediário"}));
        case 13: return ++outrasNotas, incluiNota(50000 + int(sorte.bounded(40000)));
        default: return calcula();
        }
    }
    // In the end the bill has all that the save asks for.
    void mudaDeIdeia()
    {
        for (int vezes = 3 + sorte.bounded(12); vezes > 0; --vezes) muda();
        if (tela().edtCnpjOrigem.Chave().first().isNull()) poe(tela().edtCnpjOrigem, cnpjAlvorada);
        const QVariantMap destino = tela().edtCnpjDestino.Chave();
        if (destino.first().isNull() || destino == tela().edtCnpjOrigem.Chave())
            poe(tela().edtCnpjDestino, cnpjBoaSerra); // who never sends
        poe("FATURAR_PARA_REDESPACHO", "F");
        poe("TOMADOR_SERVICO", um({"REMETENTE", "DESTINARIO"}));
        escolheTipo(um({"NORMAL", "NORMAL", "ANULAÇÃO", "SUBSTITUIÇÃO"})); // an annulment takes much of the other bill
        if (tela().TbPrincipal.money("VALOR_OUTROS") > 0) calcula();
    }

    // All that is stored of a bill, but what differs between any two.
    QStringList gravado(const TfrmCadCTRC &janela)
    {
        const QVariantMap este{{"ctrc", janela.TbPrincipal.value("CODIGO")}};
        QStringList tudo;
        for (const auto &[tabela, numero] : {std::pair{"CTRC", "CODIGO"},
                                             {"CTRC_DADOS_IMPRESSOS", "COD_CTRC"},
                                             {"CTRC_COMPOSICAO", "COD_CTRC"},
                                             {"CTRC_TIPO_MERCADORIA", "COD_CTRC"}}) {
            Query linha(banco.connection);
            linha.select(QStringLiteral("select * from %1 where %2 = :ctrc").arg(tabela, numero));
            linha.parameters(este).open();
            for (bool mais = linha.first(); mais; mais = linha.next())
                for (const Column &coluna : linha.columns())
                    if (coluna.name != QLatin1String(numero) && coluna.name != u"HORA_CADASTRO")
                        tudo << coluna.name + '=' + linha.string(coluna.name).toUpper(); // towns
        }
        banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = :ctrc", este); // it replaces nothing
        return tudo;
    }
    // What the screen has now, typed at once in a window that knows nothing of the way there.
    std::unique_ptr<TfrmCadCTRC> deUmaVez()
    {
        TfrmCadCTRC &vista = tela();
        auto nova = std::make_unique<TfrmCadCTRC>();
        nova->BtInserir.click();
        for (const auto parte : {&TfrmCadCTRC::edtCnpjOrigem, &TfrmCadCTRC::edtCnpjDestino,
                                 &TfrmCadCTRC::edtCnpjConsignatario, &TfrmCadCTRC::edtCnpjRedespacho})
            if (const QVariantMap chave = (vista.*parte).Chave(); !chave.first().isNull())
                ((*nova).*parte).Repete(chave);
        ModalScript modal;
        for (int nota = 0; nota <= outrasNotas; ++nota) {
            modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
                if (!notas.Editando()) notas.BtInserir.click();
                digitaNota(notas, 1000000 + int(sorte.bounded(900000)));
                EXPECT_TRUE(notas.BtGravarClick());
            });
            nova->btnNotasFiscais.click();
        }
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
            tipos.Inclui(tipos.Outras);
            tipos.BtGravar.click();
        });
        nova->btnTiposMercadoria.click();
        digita(*nova, {{"COD_ROTA", campo(vista, "COD_ROTA").value() == 3 ? 1 : 3}}); // so that the next is a choice
        for (const char *coluna : {"COD_ROTA", "REDESPACHO_FRETE", "CONSIGNATARIO_FRETE", "TOMADOR_SERVICO", "COD_CFOP",
                                   "TIPO_SERVICO", "COD_ESPECIE_MERCADORIA", "PESO_CUBADO", "VALOR_OUTROS"})
            digita(*nova, {{coluna, campo(vista, coluna).value()}});
        if (tipo() != u"ANULAÇÃO") // which has those of the other bill
            for (const auto local : {&TfrmCadCTRC::edtCodIbgeColeta, &TfrmCadCTRC::edtCodIbgeEntrega})
                EXPECT_EQ(((*nova).*local).text(), (vista.*local).text()) << qPrintable(passos.join(", "));
        if (tipo() != u"NORMAL") digita(*nova, {{"TIPO_CTRC", tipo()}, {"ANULAR_COD", anulado}});
        if (tipo() == u"ANULAÇÃO" || nova->TbPrincipal.money("VALOR_OUTROS") > 0) nova->btnCalcular.click();
        if (digitouTotal) digita(*nova, {{"VALOR_TOTAL", vista.edtTotalFrete.value()}});
        return nova;
    }
};

TEST_F(Mudancas, WhatIsSavedIsWhatStandsOnTheScreen)
{
    const int bills = std::max(8, qEnvironmentVariableIntValue("MUDANCAS"));
    for (int semente = 1; semente <= bills; ++semente) {
        sorte.seed(quint32(semente));
        passos.clear();
        digitouTotal = false;
        outrasNotas = 0;
        preenche(10000 + int(sorte.bounded(30000)));
        mudaDeIdeia();
        if (sorte.bounded(3) == 0 && tipo() == u"NORMAL" && tela().BtGravarClick()) {
            passos << "Gravar";
            tela().btnEditar2.click();
            mudaDeIdeia();
        }
        const QString caminho = QStringLiteral("%1: %2").arg(semente).arg(passos.join(", "));
        {
            ModalScript modal; // the goods, confirmed for another cargo, payer or route
            for (int vez = 0; vez < 3; ++vez)
                modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) { tipos.BtGravar.click(); });
            // Other values have to be calculated before.
            const bool gravou = tela().BtGravarClick() || (calcula(), tela().BtGravarClick());
            ASSERT_TRUE(gravou) << qPrintable(caminho);
        }
        const QStringList um = gravado(tela());
        const std::unique_ptr<TfrmCadCTRC> nova = deUmaVez();
        ASSERT_TRUE(nova->BtGravarClick()) << qPrintable(caminho);
        EXPECT_EQ(um, gravado(*nova)) << qPrintable(caminho);
    }
}

} // namespace
