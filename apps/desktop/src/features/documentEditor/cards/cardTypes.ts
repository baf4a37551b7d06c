import { createElement } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { BasicCard, type CardProps, MinimalCard, ModernCard } from "./cards.tsx";

export const cardTypes = [
  { id: "variables", nameKey: "documentEditor.templates.variablesName", component: null },
  { id: "basic", nameKey: "documentEditor.templates.basic", component: BasicCard },
  { id: "modern", nameKey: "documentEditor.templates.modern", component: ModernCard },
  { id: "minimal", nameKey: "documentEditor.templates.minimal", component: MinimalCard },
] as const;

export type CardType = (typeof cardTypes)[number];

export function cardTypeOf(id: string | null | undefined): CardType {
  return cardTypes.find((type) => type.id === id) ?? cardTypes[0];
}

/** The type that a card was drawn from: each has its own class list. */
export function drawnTypeOf(card: Element): CardType | undefined {
  const props = { company: {} };
  return cardTypes.find((type) => renderCard(type, props)?.className === card.className);
}

/** A card as plain nodes that React no longer owns; null for the type that adds no card. */
export function renderCard({ component }: CardType, props: CardProps): Element | null {
  if (!component) return null;
  const scratch = document.createElement("div");
  const root = createRoot(scratch);
  flushSync(() => root.render(createElement(component, props)));
  const card = scratch.firstElementChild?.cloneNode(true) as Element;
  root.unmount();
  return card;
}
