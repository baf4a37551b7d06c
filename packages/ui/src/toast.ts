import { toast as show, type TypeOptions } from "react-toastify/unstyled";

type Options = {
  /** A toast with the id of one that is showing is dropped. */
  id?: string;
  onClick?: () => void;
};

export const TOAST_HOST = "toasts";
export const NOTICE_HOST = "notices";

function presenter(containerId: string) {
  const of =
    (type: TypeOptions) =>
    (text: string, { id, onClick }: Options = {}) => {
      const role = type === "error" ? "alert" : "status";
      show(text, { containerId, type, role, toastId: id, ...(onClick && { onClick }) });
    };
  return { success: of("success"), error: of("error"), warning: of("warning"), info: of("info") };
}

/** The outcome of something that the user did. */
export const toast = presenter(TOAST_HOST);

/** Something that happened elsewhere: a message, an announcement. */
export const notice = presenter(NOTICE_HOST);

/** Removes every toast and notice, as on sign-out. */
export function clearToasts() {
  show.clearWaitingQueue();
  show.dismiss();
}
