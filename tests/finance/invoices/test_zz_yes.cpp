#include "carteira.h"
#include <iostream>
#include <random>
class ZzYes : public Carteira, public testing::WithParamInterface<int> {};
TEST_P(ZzYes, Corrections)
{
    std::mt19937 g{unsigned(GetParam())};
    const auto r = [&g](int a, int b) { return a + int(g() % unsigned(b - a + 1)); };
    const QStringList sellers{"52998224725", "11144477735", "39053344705"};
    std::map<QString, std::map<QDate, int>> sp;
    std::map<QDate, std::pair<QString, int>> cust;
    QDate d(2024, 1, 2);
    QMap<QString, int> nowS;
    for (const QString &s : sellers) { const int p = r(1, 3); nowS[s] = p; insere("VENDEDOR", {{"CPF_VENDEDOR", s}, {"NOME", s}, {"PERCENTUAL_COMISSAO", p}, {"COD_FILIAL", 1}}); }
    QString cs = sellers[0]; int cp = r(0, 1) ? 5 : 0;
    banco.execute("update CLIENTE set CPF_VENDEDOR = :v, PERCENTUAL_COMISSAO = :p, VENDEDOR_ALTERADO_EM = '2023-01-01', "
                  "TIPO_CADASTRO = 'J', INSCRICAO = 'ISENTO', COD_STATUS = 1, CODIGO_REGIME_TRIBUTACAO = 2, "
                  "ENDERECO_ENTREGA_LOGRADOURO = 'RUA A', ENDERECO_ENTREGA_CIDADE = 'ITU', ENDERECO_ENTREGA_BAIRRO = 'X', ENDERECO_ENTREGA_NUMERO = '1', "
                  "ENDERECO_ENTREGA_CIDADE_IBGE = '3523909', ENDERECO_ENTREGA_CEP = '13300000', ENDERECO_ENTREGA_COD_UF = 35, ENDERECO_COBRANCA_CIDADE_IBGE = '3523909', "
                  "ENDERECO_COBRANCA_BAIRRO = 'X' where COD_CLIENTE = 'ACME'", {{"v", cs}, {"p", cp}});
    bool yes = false, asked = false;
    Message::setShower([&](const Message::Box &c) {
        if (c.text.contains("nova comissão")) { asked = true; return yes ? Message::Answer::Yes : Message::Answer::No; }
        if ( c.text.contains("vendedor de antes") || c.text.contains("sem vendedor")) return Message::Answer::No;
        return c.buttons.contains(Message::Answer::Yes) ? Message::Answer::Yes : Message::Answer::Ok;
    });
    struct Dup { int n; QString seller; QDate paid; };
    QList<Dup> dups;
    QString log;
    int n = 0;
    const auto muda = [&](const char *qual, const QString &coluna, const QString &chave, const QList<std::pair<QString, QVariant>> &v) {
        const auto w = abre(qual);
        ASSERT_TRUE(w->Localiza(coluna, chave));
        w->BtEditarClick(); w->btnEditar2Click();
        digita(*w, v);
        ASSERT_TRUE(w->BtGravarClick());
    };
    const auto corrige = [&](const QString &s, bool cliente, int novo) { // back through its days
        int errado = -1;
        for (QDate x = d.addDays(-1); x >= QDate(2024, 1, 2); x = x.addDays(-1)) {
            if (cliente && cust[x].first != s) continue;
            int &este = cliente ? cust[x].second : sp[s][x];
            if (errado < 0) errado = este;
            if (este != errado) break;
            este = novo;
        }
    };
    for (; d < QDate(2024, 3, 20); d = d.addDays(1)) {
        hoje.moveTo(QDateTime(d, {9, 0}));
        for (int k = r(0, 3); k > 0; --k) {
            const int what = r(0, 9);
            if (what <= 3) { duplicata(++n, {{"DATA_EMISSAO", d}, {"VALOR", 10000}}); dups << Dup{n, cs, {}}; log += QString("%1 issue %2 (%3)\n").arg(d.toString("dd/MM")).arg(n).arg(cs.left(3)); }
            else if (what <= 6 && !dups.isEmpty()) {
                Dup &x = dups[r(0, int(dups.size()) - 1)];
                if (x.paid.isValid()) continue;
                x.paid = d.addDays(-r(0, 2));
                banco.execute("update DUPLICATA set DATA_PAGAMENTO = :d, VALOR_PAGO = 10000 where COD_DUPLICATA = :n", {{"d", x.paid}, {"n", x.n}});
                log += QString("%1 paid %2 on %3\n").arg(d.toString("dd/MM")).arg(x.n).arg(x.paid.toString("dd/MM"));
            } else if (what == 7) { const QString s = sellers[r(0, 2)]; const int p = r(1, 4); if (p == nowS[s]) continue; yes = r(0, 1); asked = false; muda("TfrmCadVendedor", "CPF_VENDEDOR", s, {{"PERCENTUAL_COMISSAO", p}}); if (asked && yes) { corrige(s, false, p); log += "YES "; } nowS[s] = p; log += QString("%1 seller %2 = %3%\n").arg(d.toString("dd/MM"), s.left(3)).arg(p); }
            else if (what == 8) { cs = sellers[r(0, 2)]; muda("TfrmCadCliente", "COD_CLIENTE", "ACME", {{"CPF_VENDEDOR", cs}}); log += QString("%1 customer to %2\n").arg(d.toString("dd/MM"), cs.left(3)); }
            else { const int cpAntes = cp; cp = r(0, 3) ? r(5, 9) : 0; if (cp == cpAntes) continue; yes = r(0, 1); asked = false; bool so = true; QList<std::pair<QString, QVariant>> v{{"PERCENTUAL_COMISSAO", cp}}; if (r(0, 3) == 0) { const QString a = cs; cs = sellers[r(0, 2)]; so = a == cs; v << std::pair<QString, QVariant>{"CPF_VENDEDOR", cs}; }
                   muda("TfrmCadCliente", "COD_CLIENTE", "ACME", v); if (asked && yes && so) { corrige(cs, true, cp); log += "YES "; } log += QString("%1 customer %2% with %3\n").arg(d.toString("dd/MM")).arg(cp).arg(cs.left(3)); }
        }
        cust[d] = {cs, cp};
        for (const QString &s : sellers) sp[s][d] = nowS[s];
    }
    int wrong = 0, total = 0;
    for (const Dup &x : dups) if (x.paid.isValid()) {
        int pct = -1;
        for (const auto &[day, st] : cust) if (st.first == x.seller && (day <= x.paid || pct < 0)) pct = st.second;
        const QDate pd = std::max(x.paid, QDate(2024, 1, 2));
        const int exp = pct > 0 ? pct : sp[x.seller][pd];
        const QString got = valor(QString("select cast(PERCENTUAL_COMISSAO_ATUAL as integer) from PROC_COMISSAO_VENDEDOR('%1', '2023-12-01', '2024-12-31') where COD_DUPLICATA = %2").arg(x.seller).arg(x.n));
        ++total;
        if (got != QString::number(exp)) { ++wrong; log += QString("WRONG invoice %1 seller %2 paid %3 expected %4 got %5\n").arg(x.n).arg(x.seller.left(3), x.paid.toString("dd/MM")).arg(exp).arg(got); }
    }
    std::cout << "seed " << GetParam() << " paid " << total << " wrong " << wrong << '\n';
    std::cout << "yes " << log.count("YES") << " changes " << log.count("%") << "\n"; if (wrong) std::cout << log.toStdString();
}
INSTANTIATE_TEST_SUITE_P(S2, ZzYes, testing::Range(30, 90));
