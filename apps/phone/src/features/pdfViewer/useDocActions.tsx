/*
 * Keeps the state of a download menu, which is whether it is open and the text of its last result,
 * and returns ready-made pieces for the screen to place.
 */
import { useState } from "react";
import { DocActions, type DocActionsProps } from "../../components/DocActions";
import { IconButton } from "../../components/IconButton";
import { Note } from "../../components/Note";
import { useT } from "../../i18n/language";

type Document = Pick<DocActionsProps, "linkId" | "docRef" | "title" | "fetchUrl">;

/** The download menu of a screen. Draw `sheet`, and `savedNote` where a finished download should be confirmed. */
export function useDocActions(document: Document) {
  const t = useT();
  const [isOpen, setIsOpen] = useState(false);
  const [saved, setSaved] = useState("");
  // The old confirmation goes as the menu opens, so it cannot be taken for the result of the new
  // download.
  function open(): void {
    setSaved("");
    setIsOpen(true);
  }
  return {
    open,
    shareIcon: <IconButton icon="share" label={t("payslips.share")} onPress={open} />,
    savedNote: saved !== "" && <Note tone="green" icon="check" title={saved} />,
    sheet: (
      <DocActions
        {...document}
        visible={isOpen}
        onClose={() => setIsOpen(false)}
        onResult={setSaved}
      />
    ),
  };
}
