import type { DocumentView } from "@quorvex/contracts/api/documents";
import type { EditorMeta } from "@quorvex/contracts/document";
import { digestOf } from "@quorvex/rules/editing/digest";
import { MAX_HTML_CHARS } from "@quorvex/rules/html/complexity";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { toast } from "@quorvex/ui/toast.ts";
import { useRef, useState } from "react";
import { useNavigate } from "react-router";
import { useTextSave } from "../../shared/editing/useTextSave.tsx";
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

function detailsOf({ title, type, status, company, employee }: DocumentView): DocumentDetails {
  return { title, type, status, company: company?._id ?? null, employee: employee?._id ?? null };
}

const WHOLES = [
  ["company", "employee"],
  // `editorMeta` says whose details the text shows.
  ["html", "editorMeta"],
] as const;

/** Saving, and saving a copy. A refusal shows a toast and leaves the page as it is. */
export function useSaving(
  editor: PageEditor,
  stored: DocumentView | null,
  editorMeta: EditorMeta,
  onSaved: () => void,
) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [loadedMeta] = useState(editorMeta);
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
    onSaved();
    if (editor.page.isConnected) await navigate("/documents");
  }

  const create = (details: DocumentDetails) =>
    store(
      (html) => dispatch(createDocument({ ...details, html, editorMeta })).unwrap(),
      t("documentEditor.save.saved"),
    );

  const update = (document: DocumentView, details: DocumentDetails, replacesAnyText: boolean) =>
    store((html) => {
      const loaded = { ...detailsOf(document), editorMeta: loadedMeta };
      const input = { ...details, editorMeta, ...(editor.isChanged() && { html }) };
      const data = {
        ...changedValues(input, loaded, WHOLES),
        ...(!replacesAnyText && { loadedDigest: digestOf(document.html) }),
      };
      return dispatch(updateDocument({ id: document._id, data })).unwrap();
    }, t("documentEditor.save.saved"));

  const options = { t, fallback: t("documentEditor.save.failed") };
  const save = useTextSave<DocumentDetails>(
    {
      save: (details, replacesAnyText) =>
        stored ? update(stored, details, replacesAnyText) : create(details),
      copy: (details) =>
        create({ ...details, title: t("changedText.copyTitle", { title: details.title }) }),
    },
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
  return {
    handleSaveSubmit: save.attempt,
    saveCopy: saveCopy.attempt,
    question: save.question,
  };
}
