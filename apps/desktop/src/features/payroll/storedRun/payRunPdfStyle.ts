import type { T } from "../texts.ts";

/** A quoted CSS string that no text can end early or put markup in. */
export function cssText(text: string | undefined): string {
  return `"${(text ?? "").replaceAll(/["\\<>\r\n]/gu, " ")}"`;
}

const COUNTERS = new Map([
  ["{page}", "counter(page)"],
  ["{pages}", "counter(pages)"],
]);

export function pageCounterCss(template: string): string {
  const pieces = (template || "{page} / {pages}").split(/(\{pages?\})/u).filter(Boolean);
  return pieces.map((piece) => COUNTERS.get(piece) ?? cssText(piece)).join(" ");
}

const FONT = "font-family:Helvetica,Arial,sans-serif";
const MARGIN_BOX = `${FONT};font-size:8px;color:#6b7584`;

/** Every rule is under `.prs`: the page is also shown inside the document site. */
export function STYLE(t: T): string {
  return `
@page{size:A4;@bottom-left{content:${cssText(t("payRun.pdf.footer"))};${MARGIN_BOX}}@bottom-right{content:${pageCounterCss(t.find("payRun.pdf.page") ?? "")};${MARGIN_BOX}}}
.prs{${FONT};font-size:10px;line-height:1.35;color:#16202e;background:#fff;print-color-adjust:exact}
.prs h2{margin:18px 0 6px;font-size:12px;font-weight:700}
.prs .prs-key{font-size:8px;font-weight:700;letter-spacing:.06em;text-transform:uppercase;color:#566274}
.prs .prs-band{padding:16px 18px;border-radius:8px;background:#1f3d7a;color:#fff}
.prs .prs-band .prs-key{color:#c5d2ee}
.prs .prs-top{display:flex;align-items:center;justify-content:space-between;gap:12px}
.prs .prs-company{font-size:20px;font-weight:700}
.prs .prs-pill{padding:3px 10px;border:1px solid #8fa5d6;border-radius:99px;font-weight:700}
.prs .prs-meta{display:flex;justify-content:space-between;gap:14px;margin-top:12px;padding-top:10px;border-top:1px solid #5a73a8;font-weight:700}
.prs .prs-cards{display:flex;gap:8px;margin-top:12px}
.prs .prs-card{flex:1;padding:10px 12px;border:1px solid #dde2ea;border-radius:8px;font-size:14px;font-weight:700}
.prs .prs-strong{border-color:#b9c8ea;background:#e9effb}
.prs table{width:100%;border-collapse:collapse;font-size:10px}
.prs thead{display:table-header-group}
.prs tr{break-inside:avoid}
.prs th,.prs td{padding:5px 7px;text-align:right;white-space:nowrap}
.prs th:first-child,.prs td:first-child{text-align:left;white-space:normal}
.prs th{border-bottom:1px solid #aab3c2}
.prs .prs-people tbody tr:nth-child(even){background:#f4f6fa}
.prs .prs-people td:last-child{color:#146c43;font-weight:700}
.prs .prs-people tr.prs-total td{background:#16202e;color:#fff;font-weight:700}
.prs .prs-split{display:flex;gap:12px;margin-top:18px;break-inside:avoid}
.prs .prs-box{display:flex;flex:1;flex-direction:column;padding:10px 12px;border:1px solid #dde2ea;border-radius:8px}
.prs .prs-box h2{margin-top:0}
.prs .prs-small{margin-top:8px;color:#566274}
.prs .prs-line{display:flex;justify-content:space-between;padding:3px 0}
.prs .prs-line:last-child{margin-top:auto;padding-top:6px;border-top:1px solid #aab3c2;font-weight:700}
.prs .prs-note{margin-top:10px;padding:8px 12px;border:1px solid #e6c377;border-radius:6px;background:#fdf6e3}
.prs .prs-end{margin-top:16px;padding-top:6px;border-top:1px solid #dde2ea;text-align:right;font-size:8px;color:#6b7584}`;
}
