import type { DocumentView } from "@quorvex/contracts/api/documents";
import type { EditorMeta } from "@quorvex/contracts/document";
import { digestOf } from "@quorvex/rules/editing/digest";
import { MAX_HTML_CHARS } from "@quorvex/rules/html/complexity";
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { toast } from "@quorvex/ui/toast.ts";
import { useRef, useState } from "react";
import { useNavigate } from "react-router";
import { toFailure } from "../../shared/api/failure.ts";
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
import { detailsOf, type DocumentDetails } from "./SaveDocumentModal.tsx";
import { texts } from "./texts.ts";
import { editorMetaOf } from "./useCompanyChoice.ts";

const WHOLES = [
  ["company", "employee"],
  // `editorMeta` says whose details the text shows.
  ["html", "editorMeta"],
] as const;

interface Save {
  details: DocumentDetails;
  editorMeta: EditorMeta;
  /** Saved beside the stored document, which stays as it is. */
  isNew?: boolean;
  /** The user has said so. */
  isForSameReader?: boolean;
}

interface Copy {
  originalId: string;
  editorMeta: EditorMeta;
  /** A company that was chosen since the original was opened. Otherwise the copy keeps the original's. */
  newCompanyId: string | null;
}

/** Saving, and saving a copy. A refusal shows a toast and leaves the page as it is. */
export function useSaving(editor: PageEditor, stored: DocumentView | null, onSaved: () => void) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  /** The save that waits until the user has said whom the new text is for. */
  const [unsure, setUnsure] = useState<Save | null>(null);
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

  const create = ({ details, editorMeta }: Save) =>
    store(
      (html) => dispatch(createDocument({ ...details, html, editorMeta })).unwrap(),
      t("documentEditor.save.saved"),
    );

  const update = (document: DocumentView, wanted: Save, replacesAnyText: boolean) =>
    store((html) => {
      const { details, editorMeta, isForSameReader = false } = wanted;
      const loaded = { ...detailsOf(document), editorMeta: editorMetaOf(document.editorMeta) };
      const input = { ...details, editorMeta, ...(editor.isChanged() && { html }) };
      const data = {
        ...changedValues(input, loaded, WHOLES),
        // The user has answered for the reader whom this window shows. A colleague may have chosen another meanwhile.
        ...((isForSameReader || replacesAnyText) && {
          company: details.company,
          employee: details.employee,
        }),
        ...(!replacesAnyText && { loadedDigest: digestOf(document.html) }),
        asksAboutReader: !isForSameReader,
      };
      return dispatch(updateDocument({ id: document._id, data })).unwrap();
    }, t("documentEditor.save.saved"));

  async function updateOrAsk(document: DocumentView, wanted: Save, replacesAnyText: boolean) {
    try {
      await update(document, wanted, replacesAnyText);
    } catch (thrown) {
      if (toFailure(thrown).code !== "HAS_READER") throw thrown;
      setUnsure(wanted);
    }
  }

  const options = { t, fallback: t("documentEditor.save.failed") };
  const save = useTextSave<Save>(
    {
      save: (wanted, replacesAnyText) =>
        stored && !wanted.isNew ? updateOrAsk(stored, wanted, replacesAnyText) : create(wanted),
      copy(wanted) {
        const title = t("changedText.copyTitle", { title: wanted.details.title });
        return create({ ...wanted, details: { ...wanted.details, title } });
      },
    },
    options,
  );
  const saveCopy = useAction(
    ({ originalId, editorMeta, newCompanyId }: Copy) =>
      store(async (html) => {
        copyId.current ??= (await dispatch(cloneDocument(originalId)).unwrap())._id;
        const data = { html, editorMeta, ...(newCompanyId && { company: newCompanyId }) };
        await dispatch(updateDocument({ id: copyId.current, data })).unwrap();
      }, t("documentEditor.copy.saved")),
    options,
  );
  return {
    handleSaveSubmit: save.attempt,
    saveCopy: saveCopy.attempt,
    question: save.question,
    unsure,
    closeUnsure: () => setUnsure(null),
  };
}
