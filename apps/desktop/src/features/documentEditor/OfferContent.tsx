/*
 * Puts one document on an editable page and wires up what surrounds it: toolbar, company choice,
 * PDF download, saving and the question on leaving. The text lives in one PageEditor, outside
 * React state, and is read from there when it is needed. Saving goes from the header button to the
 * save dialog, then through `submit` to useSaving, whose `unsure` result brings up a second
 * dialog. Someone who may not change the stored document gets a button that saves a copy instead.
 */
import type { DocumentView } from "@quorvex/contracts/api/documents";
import type { EditorMeta } from "@quorvex/contracts/document";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Scroller } from "@quorvex/ui/Scroller";
import { CircleAlert, Copy, Download, Save } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { LeaveGuard } from "../../shared/components/LeaveGuard.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useKeepUnfinished, useUnfinishedWork } from "../../shared/session/useUnfinishedWork.ts";
import { useMayChange } from "../companyFiles/ownership.ts";
import { A4Page } from "./A4Page.tsx";
import { downloadDocumentPdf } from "./downloadPdf.ts";
import { PageEditor } from "./page/pageEditor.ts";
import { applyTableStyle, type TableStyle, tableStyleOf } from "./page/tables.ts";
import { openingWords } from "./pdfName.ts";
import { PDFProgress } from "./PDFProgress.tsx";
import { SameReaderDialog } from "./SameReaderDialog.tsx";
import { type DocumentDetails, openingDetails, SaveDocumentModal } from "./SaveDocumentModal.tsx";
import { texts } from "./texts.ts";
import { CompanyButton } from "./toolbar/CompanyButton.tsx";
import { TableStyleMenuModal } from "./toolbar/TableStyleMenuModal.tsx";
import { Toolbar } from "./toolbar/Toolbar.tsx";
import { useCompanyChoice } from "./useCompanyChoice.ts";
import { useSaving } from "./useSaving.ts";

/** A text that the guide or the end of a session interrupted, with the document that it was typed over. */
interface InterruptedText {
  stored: DocumentView | null;
  html: string;
  editorMeta: EditorMeta;
}

/**
 * What the save dialog was opened for. The state that holds it is null while the dialog is closed.
 */
interface Saving {
  opening: DocumentDetails;
  /** The text becomes a letter of its own, beside the stored one. */
  isNew?: boolean;
}

/** The editor for one document; `loaded` is null for a new one. */
export function OfferContent({ loaded }: { loaded: DocumentView | null }) {
  const t = useT(texts);
  const navigate = useNavigate();
  const mayChange = useMayChange();
  // The key for interrupted work. The lookup and the keeper below must use the same one, or kept
  // text wouldn't be found again. Each stored document has its own, and new ones share the plain
  // path.
  const path = loaded ? `/document-editor?id=${loaded._id}` : "/document-editor";
  const interrupted = useUnfinishedWork(path) as InterruptedText | undefined;
  // Not the newer copy: the server must still notice that a colleague has saved meanwhile.
  const stored = interrupted?.stored ?? loaded;
  // The initializer runs once per mount, so re-renders keep the same editor and its text. Another
  // document needs a remount, which the page forces through its key.
  const [editor] = useState(() => new PageEditor(stored?.html ?? "", interrupted?.html));
  const [pageCount, setPageCount] = useState(1);
  /** What the save dialog opened with. */
  const [saving, setSaving] = useState<Saving | null>(null);
  // The table element on the page itself, not a copy: the dialog reads its present style from it,
  // and applyStyle changes it. Null keeps the dialog closed.
  const [styledTable, setStyledTable] = useState<HTMLTableElement | null>(null);
  // The company choice of interrupted work wins over the stored one, as its text does.
  const choice = useCompanyChoice(editor, interrupted?.editorMeta ?? stored?.editorMeta);
  const { editorMeta } = choice;
  // With A as the last stored choice, choosing A gives a newCompanyId of null and choosing B gives
  // B. A new letter has no last choice, so whatever is chosen passes through.
  const chosenId = editorMeta.selectedCompanyId;
  // A letter can be filed under one company and filled from another, so it is compared with its own last choice.
  const newCompanyId = chosenId === stored?.editorMeta.selectedCompanyId ? null : chosenId;
  const { handleSaveSubmit, saveCopy, question, unsure, closeUnsure } = useSaving(
    editor,
    stored,
    () => setSaving(null),
  );
  // An unchanged text gives null, so there is nothing to bring back. `stored` goes along with the
  // html, so that a restored text is still saved against the version it was typed over.
  const keep = useKeepUnfinished(path, (): InterruptedText | null =>
    editor.isChanged() ? { stored, html: editor.html(), editorMeta } : null,
  );
  // A title of spaces trims to an empty string, which `||` also replaces with the opening words.
  // The html comes from the editor, so the PDF includes changes that aren't saved yet.
  const pdf = useAction(
    () => downloadDocumentPdf(editor.html(), stored?.title.trim() || openingWords(editor.page)),
    { onError: "inline" },
  );
  // Set only if the stored document isn't this user's to change. It swaps the save button for the
  // copy button and brings up the notice with the owner's name.
  const original = stored && !mayChange(stored) ? stored : null;

  function applyStyle(table: HTMLTableElement, style: TableStyle): void {
    setStyledTable(null);
    editor.run(() => applyTableStyle(table, style));
  }

  // Only a company picked in the dialog goes through fillForSaving. One that was left as it was
  // keeps the editor's own choice, because a letter may be filed under one company and filled from
  // another.
  function submit(details: DocumentDetails, hasPicked: boolean): Promise<unknown> {
    return handleSaveSubmit({
      details,
      editorMeta: hasPicked ? choice.fillForSaving(details.company) : editorMeta,
      isNew: saving?.isNew ?? false,
    });
  }

  function startNewLetter(details: DocumentDetails): void {
    closeUnsure();
    // The details carry over, but the new letter starts as a draft and without the employee. The
    // dialog's key turns from "undefined" to "true", so even one that is still open is remounted
    // and starts from these values.
    setSaving({ isNew: true, opening: { ...details, status: "draft", employee: null } });
  }

  return (
    <Page fill className="gap-4 lg:py-5">
      <PageHeader
        title={stored?.title ?? t("documentEditor.newTitle")}
        meta={<Badge>{t("documentEditor.pages", { count: pageCount })}</Badge>}
        back={{ label: t("documentEditor.back"), onClick: () => navigate("/documents") }}
        actions={
          <>
            <Button icon={Download} onClick={() => pdf.attempt()}>
              {t("documentEditor.pdf.download")}
            </Button>
            {original ? (
              <Button
                variant="primary"
                icon={Copy}
                onClick={() => saveCopy({ originalId: original._id, editorMeta, newCompanyId })}
              >
                {t("documentEditor.copy.save")}
              </Button>
            ) : (
              <Button
                variant="primary"
                icon={Save}
                onClick={() => setSaving({ opening: openingDetails(stored, newCompanyId) })}
              >
                {t("common.save")}
              </Button>
            )}
          </>
        }
      />
      {original && (
        <Banner tone="info">
          {t("documentEditor.copy.notice", {
            name: original.ownerName || t("documentEditor.copy.somebody"),
          })}
        </Banner>
      )}
      <div className="relative flex min-h-0 flex-1 flex-col overflow-hidden rounded-xl border shadow-card">
        <Toolbar editor={editor}>
          <CompanyButton choice={choice} />
        </Toolbar>
        <Scroller className="min-h-0 flex-1 scroll-py-8 bg-hover">
          <div className="min-w-fit p-3 @4xl:p-6">
            <A4Page
              editor={editor}
              pageCount={pageCount}
              onPageCount={setPageCount}
              onTableSettings={setStyledTable}
            />
          </div>
        </Scroller>
        <PDFProgress isGenerating={pdf.pending} />
      </div>

      {styledTable && (
        <TableStyleMenuModal
          initial={tableStyleOf(styledTable)}
          onApply={(style) => applyStyle(styledTable, style)}
          onClose={() => setStyledTable(null)}
        />
      )}
      {saving && (
        <SaveDocumentModal
          key={String(saving.isNew)}
          stored={stored}
          opening={saving.opening}
          companies={choice.companies}
          notice={choice.notice}
          onSubmit={submit}
          onClose={() => setSaving(null)}
        />
      )}
      {unsure && (
        <SameReaderDialog
          onSave={() => {
            // The question goes away before the retry, which repeats the held request with the
            // flag that answers it.
            closeUnsure();
            return handleSaveSubmit({ ...unsure, isForSameReader: true });
          }}
          onNewLetter={() => startNewLetter(unsure.details)}
          onClose={closeUnsure}
        />
      )}
      {question}
      {pdf.error && (
        <Dialog
          title={t("documentEditor.pdf.failedTitle")}
          description={t("documentEditor.pdf.failed", {
            message: serverErrorText(pdf.error, t, t("documentEditor.pdf.failedDefault")).replace(
              /\.$/u,
              "",
            ),
          })}
          icon={CircleAlert}
          tone="danger"
          size="sm"
          onClose={pdf.clearError}
          footer={<DialogCancel>{t("common.close")}</DialogCancel>}
        />
      )}
      <LeaveGuard
        isChanged={() => editor.isChanged()}
        keep={keep}
        title={t("documentEditor.leave.title")}
        message={t("documentEditor.leave.message")}
        confirmLabel={t("documentEditor.leave.confirm")}
        cancelLabel={t("documentEditor.leave.stay")}
      />
    </Page>
  );
}
