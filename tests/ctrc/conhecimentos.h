// The bill of lading's window at the made-up carrier, and a clerk who fills it.
#pragma once

#include "../issuing/emissao.h"
#include "ctrc/bill/NotasFiscaisCTRC.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "pricing/MercadoriaEspecificas.h"

class Conhecimentos : public Emissao
{
public:
    using enum Message::Answer;
    static constexpr auto cnpjAlvorada = "90720002000148", cnpjValeVerde = "90730003000173",
                          cnpjBoaSerra = "90740004000107", cnpjRioManso = "90770007000185";

    Conhecimentos() { parametros("COD_CFOP = 6352"); }
    TfrmCadCTRC &tela()
    {
        if (!m_tela) m_tela = std::make_unique<TfrmCadCTRC>();
        return *m_tela;
    }
    static bool digitaParte(CampoDeParte &campo, const QString &documento)
    {
        campo.setValue(documento);
        return campo.Toma();
    }
    static NotaDeTeste notaConhecida() // from ALVORADA to VALE VERDE, as the register has them
    {
        NotaDeTeste nota;
        nota.emitente.CNPJCPF = cnpjAlvorada;
        nota.emitente.IE = "244002029119";
        nota.destinatario.CNPJCPF = cnpjValeVerde;
        nota.destinatario.IE = "9050020239";
        nota.destinatario.cMun = "4106902";
        return nota;
    }
    static void digitaNota(TfrmNotasFiscaisCTRC &notas, int numero, int peso = 500)
    {
        NotaDeTeste nota;
        nota.emitente.CNPJCPF = cnpjAlvorada;
        nota.numero = numero;
        digita(notas, {{"NUM_NOTA", QString::number(numero)},
                       {"SERIE", "1"},
                       {"MODELO", "55"},
                       {"NOTA_CFOP", "6101"},
                       {"DATA_CAD", Clock::today()},
                       {"VALOR", 10000},
                       {"PESO", peso},
                       {"VOLUMES", 4},
                       {"NOTA_CHAVE_NFE", nota.chave()}});
    }
    void incluiNota(int numero, int peso = 500)
    {
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([&](TfrmNotasFiscaisCTRC &notas) {
            if (!notas.Editando()) notas.BtInserir.click();
            digitaNota(notas, numero, peso);
            EXPECT_TRUE(notas.BtGravarClick()) << qPrintable(disse.last());
        });
        tela().btnNotasFiscais.click();
    }
    void confirmaMercadoria()
    {
        ModalScript modal;
        modal.then<TfrmMercadoriaEspecificas>([](TfrmMercadoriaEspecificas &tipos) {
            tipos.Inclui(tipos.Outras);
            tipos.BtGravar.click();
        });
        tela().btnTiposMercadoria.click();
    }
    // 500 kg worth 10.000,00 from ALVORADA, who pays by table 1, to VALE VERDE: 260,10 (by table 0: 289,00). Not saved.
    void preenche(int nota = 4711)
    {
        tela().BtInserir.click();
        digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
        digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
        incluiNota(nota);
        digita(tela(), {{"COD_ESPECIE_MERCADORIA", 2}, {"TOMADOR_SERVICO", "REMETENTE"}});
        confirmaMercadoria();
        disse.clear();
    }
    void grava() { ASSERT_TRUE(tela().BtGravarClick()) << qPrintable(disse.last()); }
    void desiste()
    {
        disse.answer(Message::Answer::Yes);
        tela().BtCancelar.click();
    }

    // The bills under which there are rows in each of the four tables of children: "1|1|1|1".
    QString filhos()
    {
        QStringList tabelas;
        for (const QString tabela :
             {"CTRC_COMPOSICAO", "CTRC_TIPO_MERCADORIA", "CTRC_DADOS_IMPRESSOS", "NOTAS_FISCAIS_CTRC"})
            tabelas << linhas("select distinct COD_CTRC from " + tabela + " order by 1").join(u',');
        return tabelas.join(u'|');
    }
    qint64 contador() { return banco.value("select NUMERO from PARAMETROS_CTRC").toLongLong(); }

private:
    std::unique_ptr<TfrmCadCTRC> m_tela;
};
