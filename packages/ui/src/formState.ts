import { createContext } from "react";

export const FormBusyContext = createContext(false);

/** The drafts of a form that hold a value which nobody has taken yet. See `Draft`. */
export const DraftsContext = createContext<Set<{ current: () => unknown }> | null>(null);

const FOCUSABLE = "input:not([aria-hidden]), textarea, button, [tabindex='0']";

const FIELDS =
  "input:not([aria-hidden], :disabled, [readonly]), textarea:enabled, [role=combobox]:enabled";

/** As a field's `className`: the field takes the focus in place of the form's first one. */
export const FOCUS_FIRST = "focus-first";

/** Of a radio group, its chosen option. */
export function firstField(container: ParentNode): HTMLElement | null {
  const preferred = container.querySelector(`.${FOCUS_FIRST}`)?.querySelector<HTMLElement>(FIELDS);
  const first = preferred ?? container.querySelector<HTMLElement>(FIELDS);
  return first?.closest("[role=radiogroup]")?.querySelector<HTMLElement>(":checked") ?? first;
}

/**
 * Moves the focus to the first input inside `scope` whose text can't be used. True if there is one: such text
 * counts as empty, so nobody may go on or hide the input.
 */
export function focusUnreadable(scope: ParentNode | null | undefined): boolean {
  const input = scope?.querySelector<HTMLElement>("[data-unreadable]");
  if (!input) return false;
  input.closest("details")?.setAttribute("open", "");
  input.focus();
  // The input shows its message once it has been left.
  input.blur();
  input.focus();
  return true;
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
