import type { DocumentView } from "@quorvex/contracts/api/documents";
import type { EditorMeta } from "@quorvex/contracts/document";
import { MAX_HTML_CHARS } from "@quorvex/rules/html/complexity";
import { toast } from "@quorvex/ui/toast.ts";
import { useRef } from "react";
import { useNavigate } from "react-router";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import {
  cloneDocument,
  createDocument,
  updateDocument,
} from "../../shared/state/slices/documents.ts";
import type { PageEditor } from "./page/pageEditor.ts";
import type { DocumentDetails } from "./SaveDocumentModal.tsx";
import { texts } from "./texts.ts";

/** Saving, and saving a copy. A refusal shows a toast and leaves the page as it is. */
export function useSaving(editor: PageEditor, stored: DocumentView | null, editorMeta: EditorMeta) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  // If the copy was made but its text was refused, the next try uses the same copy.
  const copyId = useRef<string>(null);

  async function store(send: (html: string) => Promise<unknown>, doneText: string): Promise<void> {
    const html = editor.html();
    if (html.length > MAX_HTML_CHARS) {
      toast.error(t("documentEditor.save.tooLarge"));
      return;
    }
    await send(html);
    editor.markSaved(html);
    toast.success(doneText);
    if (editor.page.isConnected) await navigate("/documents");
  }

  const options = { t, fallback: t("documentEditor.save.failed") };
  const save = useAction(
    (details: DocumentDetails) =>
      store((html) => {
        const data = { ...details, html, editorMeta };
        if (stored) return dispatch(updateDocument({ id: stored._id, data })).unwrap();
        return dispatch(createDocument(data)).unwrap();
      }, t("documentEditor.save.saved")),
    options,
  );
  const saveCopy = useAction(
    (originalId: string) =>
      store(async (html) => {
        copyId.current ??= (await dispatch(cloneDocument(originalId)).unwrap())._id;
        await dispatch(updateDocument({ id: copyId.current, data: { html, editorMeta } })).unwrap();
      }, t("documentEditor.copy.saved")),
    options,
  );
  return { handleSaveSubmit: save.attempt, saveCopy: saveCopy.attempt };
}
