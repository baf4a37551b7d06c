import type { EditorMeta } from "@quorvex/contracts/document";
import { useLayoutEffect, useState } from "react";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { getCardLabels } from "./cards/cards.tsx";
import { type CardType, cardTypeOf, renderCard } from "./cards/cardTypes.ts";
import { type CardCompany, ownValuesOf, toCardCompany, variableSource } from "./companies.ts";
import { hasCardOfOtherType, placeCard } from "./page/cardPlacement.ts";
import type { PageEditor } from "./page/pageEditor.ts";
import { refreshVariables, valuesIn } from "./page/variables.ts";
import { texts } from "./texts.ts";

/** The company and the card type that the page's variables and card are filled from. */
export function useCompanyChoice(editor: PageEditor, stored: EditorMeta | undefined) {
  const t = useT(texts);
  const rows = useAllCompanies();
  const [companyId, setCompanyId] = useState(stored?.selectedCompanyId ?? null);
  const [cardType, setCardType] = useState(() => cardTypeOf(stored?.cardType));
  // A team member may not see the account's own company. Its stored values then stay.
  const [storedValues] = useState(() => valuesIn(editor.page));

  const companies = rows.map(toCardCompany);
  const company = companies.find(({ _id }) => _id === companyId);
  const ownRow = rows.find(({ owner }) => owner);
  const own = ownRow ? ownValuesOf(toCardCompany(ownRow)) : storedValues;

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

  function handleCompanySelect(chosen: CardCompany): void {
    const card = renderCard(cardType, { company: chosen, labels: getCardLabels(t) });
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

  function handleCardTypeSelect(type: CardType): void {
    setCardType(type);
    const card = company && renderCard(type, { company, labels: getCardLabels(t) });
    if (!card || !hasCardOfOtherType(editor.page, card)) return;
    // The chooser stays open, so it keeps the focus.
    const focused = document.activeElement;
    editor.run((range, page) => placeCard(range, page, card), {
      undo: () => setCardType(cardType),
      redo: () => setCardType(type),
    });
    if (focused instanceof HTMLElement) focused.focus();
  }

  const editorMeta: EditorMeta = { cardType: cardType.id, selectedCompanyId: companyId };
  return { companies, company, cardType, editorMeta, handleCompanySelect, handleCardTypeSelect };
}

export type CompanyChoice = ReturnType<typeof useCompanyChoice>;
