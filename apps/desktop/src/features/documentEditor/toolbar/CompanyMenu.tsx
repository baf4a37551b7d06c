/*
 * Lists the companies that match a search term, below a button that asks for the template dialog.
 * The term lives here and filters the list on each render. The selected company and the card type
 * belong to the parent, and a click only reports back through the callbacks.
 */
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Scroller } from "@quorvex/ui/Scroller";
import { SearchInput } from "@quorvex/ui/TextInput";
import { Building2, Hash, LayoutTemplate, MapPin, User } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import type { CardType } from "../cards/cardTypes.ts";
import { type CardCompany, chipsOf, searchCompanies } from "../companies.ts";
import { texts } from "../texts.ts";
import { Choice } from "./ToolMenu.tsx";

/**
 * Keyed by the `kind` of a chip from chipsOf. A null entry means that the chip shows its text
 * alone.
 */
const CHIP_ICONS = { number: Hash, tax: null, place: MapPin };

interface Props {
  companies: CardCompany[];
  /** Set if the list couldn't be loaded. */
  notice: ReactNode;
  selected: CardCompany | undefined;
  cardType: CardType;
  onCompanySelect: (company: CardCompany) => void;
  onTemplateModalOpen: () => void;
}

export function CompanyMenu({ companies, notice, selected, cardType, ...props }: Props) {
  const t = useT(texts);
  const [term, setTerm] = useState("");
  const found = searchCompanies(companies, term);
  // A term of spaces only doesn't count as a search, so the message is then the one for an empty
  // list.
  const nothingFound = term.trim()
    ? t("documentEditor.company.noResults", { term })
    : t("documentEditor.company.none");

  // An empty list has several causes. With a notice and no companies at all, the notice stands
  // alone. If there are companies but none matches the term, the empty message shows, even below a
  // notice.
  return (
    <>
      <Choice
        icon={LayoutTemplate}
        className="shrink-0 border py-2"
        onClick={props.onTemplateModalOpen}
      >
        <span className="block font-semibold">{t("documentEditor.company.templateButton")}</span>
        <span className="block text-xs text-muted">
          {t("documentEditor.company.templateHint", { type: t(cardType.nameKey) })}
        </span>
      </Choice>
      <SearchInput
        label={t("documentEditor.company.searchPlaceholder")}
        value={term}
        onChange={setTerm}
        className="w-full"
      />
      <Scroller className="min-h-0 flex-1">
        {notice}
        {found.length === 0 && !(notice && companies.length === 0) && (
          <EmptyState compact icon={Building2} title={nothingFound} />
        )}
        {found.map((company) => (
          <Choice
            key={company._id}
            selected={company._id === selected?._id}
            className="py-2"
            onClick={() => props.onCompanySelect(company)}
          >
            <CompanySummary company={company} />
          </Choice>
        ))}
      </Scroller>
    </>
  );
}

/**
 * Rendered inside the button of a Choice, where HTML allows only phrasing content, so the layout
 * is made of spans. `empty:hidden` takes the chip row out of the column when there are no chips,
 * which avoids a stray gap.
 */
function CompanySummary({ company }: { company: CardCompany }) {
  return (
    <span className="flex flex-col gap-1">
      <span className="truncate font-semibold">{company.companyName || "—"}</span>
      {company.directorName?.trim() && (
        <span className="flex items-center gap-1 text-xs text-muted">
          <User className="size-3" />
          {company.directorName}
        </span>
      )}
      <span className="flex flex-wrap gap-1 empty:hidden">
        {chipsOf(company).map(({ kind, text }) => {
          // `kind` is also the React key, so chipsOf must give at most one chip of each kind.
          const Icon = CHIP_ICONS[kind];
          return (
            <span
              key={kind}
              title={text}
              className="flex items-center gap-0.5 rounded-sm border bg-sunken px-1.5 text-2xs text-muted"
            >
              {Icon && <Icon className="size-2.5" />}
              {text}
            </span>
          );
        })}
      </span>
    </span>
  );
}
