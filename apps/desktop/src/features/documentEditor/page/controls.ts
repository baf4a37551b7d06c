/** The buttons and handles inside the page. They are never stored: loading a document adds them. */
import { create } from "./dom.ts";

export const CONTROLS =
  ".company-card-delete, .product-card-delete, .table-controls, .resize-handle";

export interface ControlLabels {
  removeCard: string;
  tableStyle: string;
}

const CROSS = '<path d="M18 6 6 18M6 6l12 12"/>';
const GEAR =
  '<circle cx="12" cy="12" r="7"/><circle cx="12" cy="12" r="2"/><path d="M12 2v3M12 19v3M2 12h3M19 12h3M5 5l2 2M17 17l2 2M5 19l2-2M17 7l2-2"/>';

function button(className: string, label: string, icon: string): HTMLElement {
  const element = create("button", {
    type: "button",
    class: className,
    title: label,
    contenteditable: "false",
  });
  element.innerHTML = `<svg aria-hidden="true" width="14" height="14" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round">${icon}</svg>`;
  return element;
}

/** Adds the controls that are missing. */
export function addControls(page: HTMLElement, labels: ControlLabels): void {
  const without = (owner: string) =>
    [...page.querySelectorAll(owner)].filter(
      ({ children }) => ![...children].some((child) => child.matches(CONTROLS)),
    );
  for (const card of without("[data-company-card]")) {
    card.prepend(button("company-card-delete", labels.removeCard, CROSS));
  }
  for (const card of without("[data-product-card]")) {
    card.prepend(button("product-card-delete", labels.removeCard, CROSS));
  }
  for (const table of without("table[data-table-id]")) {
    // A caption takes no room. A button directly in the table would get a row, with its border.
    const settings = button("table-settings-btn", labels.tableStyle, GEAR);
    table.prepend(
      create("caption", { class: "table-controls", contenteditable: "false" }, settings),
    );
  }
  for (const image of without(".resizable-img-container")) {
    image.append(create("span", { class: "resize-handle" }));
  }
}
