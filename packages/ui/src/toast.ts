import { createElement } from "react";
import { toast as show, type TypeOptions } from "react-toastify/unstyled";

type Options = {
  /** A toast with the id of one that is showing is dropped. */
  id?: string;
  onClick?: () => void;
  /** The least time that it stays. A long text of `toast` stays until it can have been read. */
  durationMs?: number;
};

const READING_MS = 60; // a character

export const TOAST_HOST = "toasts";
export const NOTICE_HOST = "notices";

/** The first of several lines is a title. */
function content(text: string) {
  const className = text.includes("\n") ? "first-line:font-semibold" : undefined;
  return createElement("p", { className }, text);
}

function presenter(containerId: string, leastMsFor: (text: string) => number) {
  const of =
    (type: TypeOptions) =>
    (text: string, { id, onClick, durationMs = 0 }: Options = {}) => {
      const role = type === "error" ? "alert" : "status";
      show(content(text), {
        containerId,
        type,
        role,
        toastId: id,
        autoClose: Math.max(durationMs, leastMsFor(text)),
        ...(onClick && { onClick }),
      });
    };
  return { success: of("success"), error: of("error"), warning: of("warning"), info: of("info") };
}

/** The outcome of something that the user did. */
export const toast = presenter(TOAST_HOST, (text) => Math.max(3000, text.length * READING_MS));

/**
 * Something that happened elsewhere: a message, an announcement. Several can lie over a form, and the list of notifications keeps
 * them, so a long one doesn't stay longer.
 */
export const notice = presenter(NOTICE_HOST, () => 3500);

/** A toast with a spinner, which stays until the outcome replaces it. */
export function loadingToast(text: string) {
  const id = show.loading(content(text), { containerId: TOAST_HOST, role: "status" });
  const dismiss = () => show.dismiss({ id, containerId: TOAST_HOST });
  const replaceWith = (present: typeof toast.success) => (outcome: string) => {
    dismiss();
    present(outcome);
  };
  return { success: replaceWith(toast.success), error: replaceWith(toast.error), dismiss };
}

/** Removes every toast and notice, as on sign-out. */
export function clearToasts() {
  show.clearWaitingQueue();
  show.dismiss();
}
