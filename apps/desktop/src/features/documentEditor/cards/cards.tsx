/**
 * The cards are stored in documents and drawn by the printer and the document site, which don't have
 * the app's tokens. So they use only stock classes and literal colours, and rely on no reset.
 */
import type { ReactNode } from "react";
import type { CardCompany } from "../companies.ts";
import type { T } from "../texts.ts";
import { houseIcon } from "./houseIcon.ts";

/**
 * Used when a card is drawn without labels, as in drawnTypeOf, where only the class list matters.
 * The keys also define CardLabels, so a label added here is needed in getCardLabels too.
 */
export const DEFAULT_CARD_LABELS = {
  companyNo: "Company no",
  director: "Director",
  taxNo: "Tax no",
  city: "City",
  postcode: "Postcode",
  address: "Address",
};
export type CardLabels = typeof DEFAULT_CARD_LABELS;

/**
 * The words become part of the drawn card, so a stored card keeps the language it was drawn in
 * until it is drawn anew.
 */
export function getCardLabels(t: T): CardLabels {
  return {
    companyNo: t("documentEditor.card.companyNo"),
    director: t("documentEditor.card.director"),
    taxNo: t("documentEditor.card.taxNo"),
    city: t("documentEditor.card.city"),
    postcode: t("documentEditor.card.postcode"),
    address: t("documentEditor.card.address"),
  };
}

export interface CardProps {
  /**
   * Fields may be missing: drawnTypeOf passes an empty company, and the cards then draw blanks.
   */
  company: CardCompany;
  labels?: CardLabels;
}

/**
 * The outer element of each card. drawnTypeOf compares its whole class list with that of a freshly
 * drawn card, so each card must pass a className of its own. A change to these classes keeps cards
 * stored earlier from being recognised.
 */
function Frame({ className, children }: { className: string; children: ReactNode }) {
  return (
    <div
      className={`company-card relative my-2 border border-solid bg-white px-5 pt-4 pb-1 ${className}`}
      data-company-card="true"
    >
      {children}
    </div>
  );
}

/**
 * Rows are 12px apart, which border-spacing can do only while the borders are separate. The same
 * gap also comes above the first row and below the last.
 */
function Details({ children }: { children: ReactNode }) {
  return (
    <table
      className="w-full text-[11px] text-[#1f2937]"
      style={{ borderCollapse: "separate", borderSpacing: "0 12px", marginTop: 0 }}
    >
      <tbody>{children}</tbody>
    </table>
  );
}

/**
 * The table has two columns: a wide cell spans both, the others take half each.
 */
function Cell({ wide, children }: { wide?: boolean; children: ReactNode }) {
  return (
    <td colSpan={wide ? 2 : undefined} className={wide ? "p-0 align-top" : "w-1/2 p-0 align-top"}>
      {children}
    </td>
  );
}

/**
 * Labels stand above their values. The fallback for the company number keeps the word "undefined"
 * out of the template string.
 */
export function BasicCard({ company, labels = DEFAULT_CARD_LABELS }: CardProps) {
  const cell = (label: string, value?: string, wide = false) => (
    <Cell wide={wide}>
      <div className="text-[12px] text-[#6b7280]">{label}</div>
      <div>{value}</div>
    </Cell>
  );
  return (
    <Frame className="rounded-xl border-[#d1d5db]">
      <div className="flex items-center gap-3">
        <div className="flex size-12 shrink-0 items-center justify-center rounded-lg bg-[#15803d]">
          <img src={houseIcon()} alt="" className="block size-6" />
        </div>
        <div>
          <div className="text-[14px] font-semibold">{company.companyName}</div>
          <div className="text-[12px] text-[#6b7280]">
            {`${labels.companyNo}: ${company.companyNo ?? ""}`}
          </div>
        </div>
      </div>
      <div className="mt-3 h-0.5 bg-[#15803d]" />
      <Details>
        <tr>
          {cell(labels.director, company.directorName)}
          {cell(labels.taxNo, company.taxNo)}
        </tr>
        <tr>
          {cell(labels.city, company.city)}
          {cell(labels.postcode, company.postcode)}
        </tr>
        <tr>{cell(labels.address, company.address, true)}</tr>
      </Details>
    </Frame>
  );
}

/**
 * City and postcode share a line, and the filter drops a missing one, so a city alone is shown
 * without a comma.
 */
export function ModernCard({ company, labels = DEFAULT_CARD_LABELS }: CardProps) {
  // The label is an inline element, so the line break is what puts the value below it.
  const label = (text: string) => (
    <>
      <span className="text-[10px] font-semibold tracking-widest text-[#6b7280] uppercase">
        {text}
      </span>
      <br />
    </>
  );
  return (
    <Frame className="rounded-2xl border-[#bfdbfe]">
      <h2 className="m-0 text-[14px] font-bold text-[#1d4ed8]">{company.companyName}</h2>
      <div className="text-[12px] text-[#6b7280]">{`#${company.companyNo ?? ""}`}</div>
      <div className="mt-3 h-1 w-16 rounded-sm bg-[#1d4ed8]" />
      <Details>
        <tr>
          <Cell>
            {label(labels.director)}
            {company.directorName}
          </Cell>
          <Cell>
            {label(labels.taxNo)}
            {company.taxNo}
          </Cell>
        </tr>
        <tr>
          <Cell wide>
            {label(labels.address)}
            {company.address}
            <br />
            {[company.city, company.postcode].filter(Boolean).join(", ")}
          </Cell>
        </tr>
      </Details>
    </Frame>
  );
}

/**
 * Leaves out the company number and the postcode, and shows the city under the name without a
 * label.
 */
export function MinimalCard({ company, labels = DEFAULT_CARD_LABELS }: CardProps) {
  // The space after the colon is inside the template string, because JSX would drop it at the end
  // of a line.
  const cell = (label: string, value?: string, wide = false) => (
    <Cell wide={wide}>
      <span className="text-[#6b7280]">{`${label}: `}</span>
      {value}
    </Cell>
  );
  return (
    <Frame className="rounded-md border-[#e5e7eb]">
      <div className="text-[14px] font-semibold">{company.companyName}</div>
      <div className="text-[12px] text-[#6b7280]">{company.city}</div>
      <div className="mt-3 h-px bg-[#64748b]" />
      <Details>
        <tr>
          {cell(labels.director, company.directorName)}
          {cell(labels.taxNo, company.taxNo)}
        </tr>
        <tr>{cell(labels.address, company.address, true)}</tr>
      </Details>
    </Frame>
  );
}
