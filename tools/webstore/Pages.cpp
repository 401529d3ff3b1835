#include "webstore/Pages.h"

#include "base/Format.h"
#include "base/Text.h"

namespace {

constexpr std::string_view kHead = R"html(<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Corvane store</title>
<style>
  body { margin: 0; padding: 2rem; color: #dfe9ef; font: 15px/1.5 system-ui, sans-serif; background: #081a26; }
  h1, h2 { color: #f2d98a; font-family: Georgia, serif; font-weight: 600; }
  h2 { margin: 2rem 0 .5rem; font-size: 1.1rem; }
  .till { max-width: 22rem; margin: 10vh auto; padding: 2rem; text-align: center; background: #0b2231;
          border: 1px solid #b98d3e; border-radius: 6px; }
  .price { font-size: 2rem; }
  form { display: inline-flex; gap: .5rem; flex-wrap: wrap; align-items: center; }
  input, select { width: 7rem; padding: .3rem; color: inherit; font: inherit; background: #04101a;
                  border: 1px solid #35566b; border-radius: 4px; }
  button { padding: .4rem 1rem; color: #fff; font: inherit; font-weight: 600; background: #2c7a4b; border: 0;
           border-radius: 4px; cursor: pointer; }
  a { color: #9cc4da; }
  td, th { padding: .2rem .8rem .2rem 0; text-align: left; }
  pre { max-height: 12rem; overflow: auto; padding: .5rem; white-space: pre-wrap; background: #04101a; }
</style>
)html";

HttpAnswer Page(std::string_view body) {
  return {200, std::string(kHead).append(body), {{"Content-Type", "text/html; charset=utf-8"}}};
}

std::string Plain(std::string_view text) {
  return ReplaceAll(ReplaceAll(ReplaceAll(text, "&", "&amp;"), "<", "&lt;"), "\"", "&quot;");
}

std::string Button(std::string_view what, std::string_view txn, std::string_view label) {
  return Format(
      "<form method=\"post\" action=\"/desk\"><input type=\"hidden\" name=\"do\" value=\"{0}\">"
      "<input type=\"hidden\" name=\"txn\" value=\"{1}\"><button>{2}</button></form>",
      what, Plain(txn), label);
}

}  // namespace

HttpAnswer PaymentPage(const SoldBasket& basket, const SoldPackage& package) {
  const std::string end = basket.isPaid
                              ? "<p>This is paid. Go back to the game: your coins are on their way.</p>"
                              : "<form method=\"post\"><button>Pay</button></form>"
                                "<p><a href=\"" +
                                    Plain(basket.cancelUrl) + "\">Cancel</a></p>";
  return Page(
      Format("<main class=\"till\"><h1>{0}</h1><p>for Captain {1}</p><p class=\"price\">{2:F2} {3}</p>{4}"
             "<p><small>Nobody is charged here: this store is for trying out.</small></p></main>",
             Plain(package.name), Plain(basket.name), package.total_price, Plain(package.currency), end));
}

HttpAnswer FarewellPage(bool isPaid) {
  return Page(isPaid
                  ? "<main class=\"till\"><h1>Thank you!</h1><p>Go back to the game: your coins are on their "
                    "way.</p></main>"
                  : "<main class=\"till\"><h1>Nothing was bought</h1><p>Go back to the game.</p></main>");
}

HttpAnswer DeskPage(const WebStore::Books& books, const WebStore::Trouble& trouble,
                    const std::map<std::string, std::string>& received) {
  std::string page = "<h1>The desk</h1><h2>Sales in the game</h2><table>";
  for (const SoldBasket& each : books.baskets) {
    page += Format("<tr><td>{0}<td>{1} ({2})<td>package {3}<td>{4}", Plain(each.ident), Plain(each.name),
                   each.account, each.package,
                   each.isPaid ? "paid " + Button("refund", each.ident, "Refund")
                               : "<a href=\"/pay/" + Plain(each.ident) + "\">not paid yet</a>");
  }
  page += "</table><h2>Sales on the website, and what became of all</h2><table>";
  for (const SaleEvent& each : books.sales) {
    page += Format("<tr><td>{0}<td>{1}<td>{2}<td>{3} ({4})<td>{5} × package {6}<td>{7}", each.seq, each.kind,
                   Plain(each.txn), Plain(each.name), each.acc, each.qty, each.pkg,
                   each.kind == "grant"    ? Button("refund", each.txn, "Refund")
                   : each.kind == "revoke" ? Button("win", each.txn, "The store wins the dispute")
                                           : "");
  }
  std::string packages;
  for (const SoldPackage& each : books.packages)
    packages += Format("<option value=\"{0}\">{1}</option>", each.id, Plain(each.name));
  page += R"html(</table><p><form method="post" action="/desk"><input type="hidden" name="do" value="sell">
    <input name="account" placeholder="account"> <input name="name" placeholder="name">
    <input name="quantity" value="1"> <select name="package">)html" +
          packages + R"html(</select> <button>Sell</button></form>
    <h2>Orders to the game</h2><form method="post" action="/desk">
    <input type="hidden" name="do" value="order">
    <select name="kind"><option>wallet</option><option>market</option></select>
    <input name="account" placeholder="account"> <select name="mode"><option>add</option><option>set</option></select>
    <input name="gold" placeholder="gold"> <input name="pearl" placeholder="pearl">
    <input name="coin" placeholder="coin"> <input name="reason" placeholder="reason">
    <input name="catalog" placeholder="market.json"> <button>Send</button></form>)html";
  for (const SiteCommand& each : books.commands)
    page += Format("<p>{0} {1} waits for an answer", each.id, Plain(each.kind));
  page +=
      "<h2>How often answers go wrong, in percent</h2><form method=\"post\" action=\"/desk\">"
      "<input type=\"hidden\" name=\"do\" value=\"trouble\">";
  for (const auto& [name, share] : {std::pair("late", trouble.late),
                                    {"missing", trouble.missing},
                                    {"wrong", trouble.wrong},
                                    {"doubled", trouble.doubled}})
    page += Format("{0} <input name=\"{0}\" value=\"{1:F0}\">", name, share * 100);
  page += "<button>Set</button></form><h2>Received from the game</h2>";
  for (const auto& [what, body] : received)
    page += "<details><summary>" + Plain(what) + "</summary><pre>" + Plain(body) + "</pre></details>";
  return Page(page);
}
