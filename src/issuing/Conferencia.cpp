#include "issuing/Conferencia.h"

#include "base/rotinas.h"
#include "issuing/Montagem.h"

namespace {

struct Falta
{
    bool existe;
    QString frase;
};

QString Frases(const std::vector<Falta> &lista)
{
    QStringList frases;
    for (const Falta &falta : lista)
        if (falta.existe) frases << falta.frase;
    return frases.join(u'\n');
}

template <class Endereco> QStringList NoEndereco(const Endereco &e)
{
    const std::pair<const char *, bool> partes[] = {{"a rua", e.xLgr.trimmed().isEmpty()},
                                                    {"o número", e.nro.trimmed().isEmpty()},
                                                    {"o bairro", e.xBairro.trimmed().isEmpty()},
                                                    {"a cidade", e.cMun == 0 || e.xMun.isEmpty() || e.UF.isEmpty()}};
    QStringList faltam;
    for (const auto &[nome, falta] : partes)
        if (falta) faltam << nome;
    return faltam;
}

template <class Emitente> Falta NaFilial(const Emitente &emitente)
{
    QStringList faltam = NoEndereco(emitente.enderEmit);
    if (SoNumeros(emitente.IE).isEmpty()) faltam << "a inscrição estadual";
    return {!faltam.isEmpty(), "No cadastro da filial falta " + faltam.join(", ") + '.'};
}

} // namespace

QString FaltaNoCTe(const cte::TCTe &c)
{
    using enum cte::TcteTipoCTe;
    const cte::TInfCTeNorm &normal = c.infCTeNorm;
    const cte::TInfDoc &notas = normal.infDoc;
    const cte::TInfCteSub &substituido = normal.infCteSub;
    const bool comCarga = c.ide.tpCTe == tcNormal || c.ide.tpCTe == tcSubstituto, comNotas = LevaNotas(c.ide.tpServ);
    const QString semInicial = "Informe a Chave do CT-e Inicial, na página CT-e, Anulação/Substituição.";
    std::vector<Falta> lista{
        NaFilial(c.emit_),
        {c.ide.cMunIni == 0 || c.ide.UFIni.isEmpty() || c.ide.cMunFim == 0 || c.ide.UFFim.isEmpty(),
         "Informe as cidades da coleta e da entrega, com o estado e o código do IBGE."},
        {comCarga && comNotas && notas.infNFe.empty() && notas.infOutros.empty(), "Informe as notas fiscais do CTRC."},
        {!notas.infNFe.empty() && !notas.infOutros.empty(),
         "Um CT-e não pode ter notas com e sem chave de NF-e.\nInforme a chave da nota "
             + (notas.infOutros.empty() ? QString() : notas.infOutros.front().nDoc) + ", ou lance-a em outro CTRC."},
        {comCarga && normal.infCarga.proPred.isEmpty(), "Informe a espécie da mercadoria."},
        {comCarga && c.ide.tpServ != cte::TcteTipoServico::tsNormal && normal.docAnt.emiDocAnt.empty()
             && normal.infServVinc.infCTeMultimodal.empty(),
         "Informe a chave do CT-e anterior, na página CT-e, Doc. Anteriores."},
        {c.ide.tpCTe == tcComplemento && c.infCteComp.chave.isEmpty(),
         "Um complemento se faz com o botão Compl do CTRC original."},
        {c.ide.tpCTe == tcAnulacao && c.infCteAnu.chCTe.isEmpty(), semInicial},
        {c.ide.tpCTe == tcSubstituto && substituido.chCte.isEmpty(), semInicial},
        {c.ide.tpCTe == tcSubstituto
             && (substituido.refCteAnu + substituido.tomaICMS.refNFe + substituido.tomaICMS.refCte).isEmpty(),
         "Informe a Chave da Anulação, na página CT-e, Anulação/Substituição."}};
    for (const ParteDoCTe &parte : PartesDoCTe(c)) {
        if (!parte.existe()) continue;
        QStringList faltam = NoEndereco(parte.endereco);
        if (parte.xNome.trimmed().isEmpty()) faltam.prepend("o nome");
        lista.push_back({!faltam.isEmpty(), "No cadastro do " + parte.nome + " falta " + faltam.join(", ")
                                                + ".\nComplete-o; depois edite e salve o CTRC."});
    }
    return Frases(lista);
}

QString FaltaNoMDFe(const mdfe::TMDFe &MDFe)
{
    const auto &cavalo = MDFe.rodo.veicTracao;
    const auto &condutor = cavalo.condutor.Items(0);
    const auto &descarga = MDFe.infDoc.infMunDescarga.Items(0);
    const auto &local = MDFe.prodPred;
    const auto &ciots = MDFe.rodo.infANTT.infCIOT;
    return Frases(
        {NaFilial(MDFe.emit_),
         {SoNumeros(MDFe.rodo.infANTT.RNTRC).isEmpty(), "Informe o RNTRC da filial, no cadastro de Filiais."},
         {descarga.infCTe.empty(), "O manifesto não tem CT-e: inclua-os na página Conhecimentos."},
         {MDFe.Ide.infMunCarrega.Items(0).cMunCarrega == 0 || descarga.cMunDescarga == 0,
          "Informe a rota. As cidades dela precisam do código do IBGE, em Rotas, Destino."},
         {condutor.xNome.isEmpty() || condutor.CPF.isEmpty(), "Informe o motorista, com nome e CPF."},
         {cavalo.placa.isEmpty(), "Informe o veículo 1, na página Dados."},
         {!ciots.empty() && SoNumeros(ciots.front().CIOT).size() != 12, "O CIOT tem 12 algarismos."},
         {!cavalo.prop.CNPJCPF.isEmpty() && SoNumeros(cavalo.prop.RNTRC).isEmpty(),
          "Informe o RNTRC do veículo " + cavalo.placa + ", no Cadastro de Veículo."},
         {MDFe.seg.empty(), "Informe a seguradora do manifesto, na página Seguradora."},
         {!MDFe.seg.empty() && MDFe.seg.front().nApol.trimmed().isEmpty(),
          "Informe o número da apólice, no cadastro de Seguradoras."},
         {descarga.infCTe.size() == 1 && (local.infLocalCarrega.CEP == 0 || local.infLocalDescarrega.CEP == 0),
          "O manifesto tem um só CT-e: informe o CEP do remetente e do destinatário, no cadastro de Clientes."}});
}
