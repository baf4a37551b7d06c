import type { EditorMeta } from "@quorvex/contracts/document";
import { useLayoutEffect, useState } from "react";
import { documentsAPI } from "../../shared/api/services/documents.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { getCardLabels } from "./cards/cards.tsx";
import { type CardType, cardTypeOf, drawnTypeOf, renderCard } from "./cards/cardTypes.ts";
import {
  type CardCompany,
  memberOwnValues,
  ownValuesOf,
  toCardCompany,
  variableSource,
} from "./companies.ts";
import { firstCard, placeCard } from "./page/cardPlacement.ts";
import type { PageEditor } from "./page/pageEditor.ts";
import { refreshVariables, valuesIn } from "./page/variables.ts";
import { texts } from "./texts.ts";

/** With the defaults in place of what a stored document lacks. */
export function editorMetaOf(meta: EditorMeta | undefined) {
  return {
    cardType: cardTypeOf(meta?.cardType).id,
    selectedCompanyId: meta?.selectedCompanyId ?? null,
  } satisfies EditorMeta;
}

/** Every command gives the focus to the page. A dialog that stays open over it takes it back. */
function keepingFocus(change: () => void): void {
  const focused = document.activeElement;
  change();
  if (focused instanceof HTMLElement) focused.focus();
}

/** The company and the card type that the page's variables and card are filled from. */
export function useCompanyChoice(editor: PageEditor, opening: EditorMeta | undefined) {
  const t = useT(texts);
  const { companies: rows, notice } = useAllCompanies();
  const isMember = useUser()?.type === "team";
  const sender = useLoad(() => documentsAPI.sender(), [], { enabled: isMember }).data?.data;
  const [companyId, setCompanyId] = useState(opening?.selectedCompanyId ?? null);
  const [cardType, setCardType] = useState(() => cardTypeOf(opening?.cardType));
  const [heldValues] = useState(() => valuesIn(editor.page));

  const companies = rows.map(toCardCompany);
  const company = companies.find(({ _id }) => _id === companyId);
  const ownRow = rows.find(({ owner }) => owner);
  const own = ownRow
    ? ownValuesOf(toCardCompany(ownRow))
    : memberOwnValues(sender ?? {}, heldValues);

  useLayoutEffect(() => {
    editor.configure({
      variables: variableSource(company, own, t),
      labels: {
        content: t("documentEditor.page.content"),
        removeCard: t("documentEditor.card.remove"),
        tableStyle: t("documentEditor.table.styleTitle"),
      },
    });
  });

  function fillFrom(chosen: CardCompany, type: CardType | undefined): void {
    const card = type && renderCard(type, { company: chosen, labels: getCardLabels(t) });
    setCompanyId(chosen._id ?? null);
    editor.run(
      (range, page) => {
        refreshVariables(page, variableSource(chosen, own, t));
        if (card) placeCard(range, page, card);
      },
      {
        undo: () => setCompanyId(companyId),
        redo: () => setCompanyId(chosen._id ?? null),
      },
    );
  }

  function handleCompanySelect(chosen: CardCompany): void {
    const shown = firstCard(editor.page);
    // "Variables only" adds no card, but one that is there must not go on naming another company.
    fillFrom(chosen, cardType.component || !shown ? cardType : drawnTypeOf(shown));
  }

  /**
   * Fills the page from the company that was chosen in the save dialog, and returns the editor's new state. Adds no
   * card: the page then closes, and the client would be the first to see it.
   */
  function fillForSaving(id: string | null | undefined): EditorMeta {
    const chosen = companies.find(({ _id }) => _id === id);
    if (!chosen || chosen === company) return editorMeta;
    const shown = firstCard(editor.page);
    keepingFocus(() => fillFrom(chosen, shown ? drawnTypeOf(shown) : undefined));
    return { ...editorMeta, selectedCompanyId: chosen._id ?? null };
  }

  function handleCardTypeSelect(type: CardType): void {
    setCardType(type);
    const card = company && renderCard(type, { company, labels: getCardLabels(t) });
    const shown = firstCard(editor.page);
    if (!card || !shown || shown.className === card.className) return;
    keepingFocus(() =>
      editor.run((range, page) => placeCard(range, page, card), {
        undo: () => setCardType(cardType),
        redo: () => setCardType(type),
      }),
    );
  }

  const editorMeta = { cardType: cardType.id, selectedCompanyId: companyId } satisfies EditorMeta;
  return {
    companies,
    /** Set if the list of companies couldn't be loaded. */
    notice,
    company,
    cardType,
    editorMeta,
    handleCompanySelect,
    handleCardTypeSelect,
    fillForSaving,
  };
}

export type CompanyChoice = ReturnType<typeof useCompanyChoice>;
