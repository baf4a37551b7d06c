import { createContext } from "react";

export const FormBusyContext = createContext(false);

const FOCUSABLE = "input:not([aria-hidden]), textarea, button, [tabindex='0']";

const FIELDS =
  "input:not([aria-hidden], :disabled, [readonly]), textarea:enabled, [role=combobox]:enabled";

/** Of a radio group, its chosen option. */
export function firstField(container: ParentNode): HTMLElement | null {
  const first = container.querySelector<HTMLElement>(FIELDS);
  return first?.closest("[role=radiogroup]")?.querySelector<HTMLElement>(":checked") ?? first;
}

/** Moves the focus to the first invalid control or `FormError` inside `container`. */
export function focusFirstError(container: ParentNode) {
  const first = container.querySelector<HTMLElement>("[aria-invalid=true], [data-form-error]");
  if (!first) return;
  first.closest("details")?.setAttribute("open", "");
  const isGroup = first.matches("[role=radiogroup], fieldset");
  (isGroup ? first.querySelector<HTMLElement>(FOCUSABLE) : first)?.focus({ preventScroll: true });
  first.scrollIntoView({ block: "center" });
}
