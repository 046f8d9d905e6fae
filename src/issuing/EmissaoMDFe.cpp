// From the manifest to the authorised MDF-e in its folder.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/Conferencia.h"
#include "issuing/Montagem.h"

namespace {

QVariantList Origem(DadosDoMDFe dados)
{
    dados.manifesto.valores.remove("CHAVE_ACESSO"); // which comes of it
    return Origem(dados.manifesto, {dados.ctrcs, dados.percurso, dados.fretes});
}

} // namespace

// ---- Issuing -------------------------------------------------------------------------------------------------------

bool TDMCTE::MDFe_Gerar_XML(qint64 cod_manifesto, qint64 cod_filial)
{
    MDFe.Manifestos.Clear();
    m_origemDoMDFe.clear();
    std::optional<TransactionGuard> soNosso(Dados->IB_Frelvano);
    m_manifesto = LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial);
    const Linha situacao = m_manifesto.trava();
    DadosDoMDFe dados = LeDadosDoMDFe(cod_manifesto, cod_filial);
    const QVariantList origem = Origem(dados);
    const QString chave = dados.manifesto.texto("CHAVE_ACESSO");
    MDFe_LerDesfecho(chave);
    if (CarregaOPrimeiro(MDFe.Manifestos, {Arquivos::MDFeTransmitido(chave)})) return true;
    if (!DefineAmbiente(MDFe, LeLinha("select first 1 HAMBIENTE from PARAMETROS_MANIFESTO").texto("HAMBIENTE"))) {
        soNosso.reset();
        Message::warning(
            "Não foi definido o ambiente:\nHomologação ou Produção.\nVerifique as configurações do manifesto.");
        return false;
    }
    ExigeCertificado(MDFe);
    MDFe.Configuracoes.WebServices.setUF(dados.manifesto.texto("TRANS_END_UF")); // it may be another branch's
    if (EmitidoEm(TdfeTipoEmissao::teContingencia, chave))
        dados.manifesto.valores["TIPO_EMISSAO"] = "CONTINGENCIA"; // its paper travels already
    mdfe::Manifesto &documento = MDFe.Manifestos.Add();
    MDFe_Montar(documento.MDFe, dados);
    if (TemProtocolo(situacao)) ExigeChave(MDFe, chave);
    documento.Assinar();
    // The key is all that other stations know of a sending: one that has arrived stays.
    if (documento.NumID() != chave && Arquivos::EhChave(chave)) {
        const Paradeiro anterior = ProcuraChave(MDFe, chave);
        if (anterior.recebida) ExigeChave(MDFe, chave);
        if (!anterior.duvida.isEmpty() && (MDFe.Desistiu() || !MDFe.EnviarNaDuvida(documento, chave))) {
            MDFe.Manifestos.Clear();
            return false;
        }
    }
    m_manifesto.poeChave(situacao, documento.NumID());
    m_origemDoMDFe = origem;
    soNosso->commit();
    return true;
}

void TDMCTE::MDFe_ValidarXml()
try {
    ExigeSchemas(MDFe);
    if (!m_origemDoMDFe.isEmpty())
        if (const QString falta = FaltaNoMDFe(MDFe.Manifestos[0].MDFe); !falta.isEmpty()) throw EBrMDFeException(falta);
    MDFe.Manifestos.Validar();
} catch (...) {
    m_manifesto.libera();
    throw;
}

bool TDMCTE::MDFe_Transmitir(qint64 cod_manifesto, qint64 cod_filial)
try {
    if (MDFe.Manifestos.Count() == 0) return false;
    const mdfe::Manifesto &documento = MDFe.Manifestos[0];
    if (documento.MDFe.Ide.nMDF != cod_manifesto) throw std::logic_error("the MDF-e at hand is another manifest's");
    TransactionGuard soNosso(Dados->IB_Frelvano);
    const bool autorizado = TemProtocolo(m_manifesto.trava());
    if (!m_origemDoMDFe.isEmpty() && m_origemDoMDFe != Origem(LeDadosDoMDFe(cod_manifesto, cod_filial)))
        throw EBrMDFeException(
            QStringLiteral("O manifesto %1 acaba de ser alterado por outro usuário.\nConfira-o e transmita de novo.")
                .arg(cod_manifesto));
    try {
        if (!EnviaDocumento(MDFe, autorizado)) return false;
    } catch (const EBrDFeException &recusa) {
        constexpr int semPagamento[] = {302, 303}; // of a full load, or in a self-employed carrier's lorry
        if (std::ranges::count(semPagamento, documento.cStat()) == 0) throw;
        throw EBrMDFeException(recusa.message() + "\n\nCadastre um convênio de cobrança com banco e agência.");
    }
    // With the key again: it may be an earlier sending.
    m_manifesto.altera({{"CHAVE_ACESSO", documento.NumID()},
                        {"PROTOCOLO_TRANSMISSAO", documento.protocolo().nProt},
                        {"QRCODE", documento.MDFe.infMDFeSupl.qrCodMDFe},
                        {"DATA_IMPRESSAO", Clock::today()}});
    soNosso.commit();
    MDFe_MoverXmlTransmitido();
    return true;
} catch (...) {
    // While the authority can't be reached, goods in contingency travel with this key.
    LiberaLinha(MDFe, m_manifesto, MDFe.Manifestos[0].MDFe.Ide.tpEmis == TdfeTipoEmissao::teContingencia);
    throw;
}

void TDMCTE::MDFe_MoverXmlTransmitido()
{
    mdfe::Manifesto &documento = MDFe.Manifestos[0];
    MDFe_LerDesfecho(documento.NumID());
    if (ArquivaAutorizado(MDFe, Arquivos::PastaMDFeTransmitidos(),
                          Arquivos::MDFe(Arquivos::PastaMDFeGerados(), documento.NumID())))
        MDFe.SemDesfazer(
            QStringLiteral("O MDF-e %1 foi autorizado, mas o seu PDF não foi gravado.").arg(documento.MDFe.Ide.nMDF),
            [&] { return documento.ImprimirPDF(), true; });
}

bool TDMCTE::MDFe_PodeAlterar(const QString &chave) { return PodeAlterar(MDFe, chave, "MDF-e", "manifesto"); }

// ---- Its file ------------------------------------------------------------------------------------------------------

bool TDMCTE::MDFe_CarregarXml(qint64 cod_manifesto, qint64 cod_filial)
{
    const QString chave = LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO");
    MDFe_LerDesfecho(chave);
    return CarregaOPrimeiro(MDFe.Manifestos,
                            {Arquivos::MDFeTransmitido(chave), Arquivos::MDFe(Arquivos::PastaMDFeGerados(), chave)});
}

// As CTe_LerDesfecho.
void TDMCTE::MDFe_LerDesfecho(const QString &chave)
{
    const Linha manifesto = LeLinha("select PROTOCOLO_CANCELAMENTO, PROTOCOLO_ENCERRAMENTO from MANIFESTO "
                                    "where CHAVE_ACESSO = :chave",
                                    {{"chave", chave}});
    const auto houve = [&](const char *qual) { return manifesto && !manifesto.texto(qual).trimmed().isEmpty(); };
    ImpressaoMDFe.Cancelada = houve("PROTOCOLO_CANCELAMENTO");
    ImpressaoMDFe.Encerrado = houve("PROTOCOLO_ENCERRAMENTO");
}

bool TDMCTE::MDFe_Imprimir_Individual(qint64 cod_manifesto, qint64 cod_filial)
{
    if (!MDFe_CarregarXml(cod_manifesto, cod_filial)
        && !CarregaEscolhido(MDFe.Manifestos, "MDF-e", LeManifesto(cod_manifesto, cod_filial).texto("CHAVE_ACESSO"),
                             Arquivos::PastaMDFeGerados()))
        return false;
    MDFe.Manifestos.Imprimir();
    LinhaDoDocumento::DoMDFe(cod_manifesto, cod_filial)
        .altera({{"DATA_IMPRESSAO", Clock::today()}, {"HORA_IMPRESSAO", Clock::now().time()}});
    return true;
}
