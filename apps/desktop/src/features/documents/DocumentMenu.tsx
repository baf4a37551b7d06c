/*
 * Builds the menu of one document and splits its items between two places. The PDF download and
 * the phone marks are handled here, with toasts for progress and results, while the other items
 * only report an action through onAction so that the page can open the matching dialog. A document
 * that someone else shared with the user keeps just the download and the sharing items.
 */
import type { DocumentSummary } from "@quorvex/contracts/api/documents";
import type { ClientVisibility } from "@quorvex/contracts/sharing";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { loadingToast, toast } from "@quorvex/ui/toast.ts";
import { Download, FolderInput, Trash2, Users } from "lucide-react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { documentsAPI } from "../../shared/api/services/documents.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { downloadDocumentPdf } from "../documentEditor/downloadPdf.ts";
import { markOutcome, markRefusal } from "../sharing/phoneMarkOutcome.ts";
import { PhoneMarkItems } from "../sharing/PhoneMarks.tsx";
import { ShareMenuItems } from "../sharing/ShareMenuItems.tsx";
import type { DocumentAction } from "./DocumentDialog.tsx";
import { texts } from "./texts.ts";
import type { DocumentList } from "./useDocumentList.ts";

type Props = {
  document: DocumentSummary;
  /**
   * Only these two members are needed, so a caller can pass less than the whole list.
   */
  list: Pick<DocumentList, "isOwner" | "reload">;
  onAction: (action: DocumentAction) => void;
};

export function DocumentMenu({ document, list, onAction }: Props) {
  const t = useT(texts);
  const { _id: id, title } = document;
  // sharedBy is set on a document that came from someone else; filing, marking and deleting are
  // then hidden. Sharing with members needs list.isOwner as well.
  const mayChange = !document.sharedBy;

  // The catch turns a failed fetch or PDF step into the toast's error state, so the loading toast
  // does not stay behind.
  const download = useAction(async () => {
    const progress = loadingToast(t("documentsModule.toast.pdfPreparing"));
    try {
      // The html is fetched by id at the time of the click, and the listed title serves only when
      // the fetched one is empty.
      const { data } = await documentsAPI.get(id);
      await downloadDocumentPdf(data.html, data.title || title);
      progress.dismiss();
    } catch {
      progress.error(t("documentsModule.toast.pdfError"));
    }
  });

  // The success toast waits for both the change and the list's reload, which brings the new marks
  // into the menu.
  async function mark(change: Partial<ClientVisibility>) {
    try {
      await documentsAPI.setClientVisibility(id, change);
      await list.reload();
      toast.success(
        t(
          `documentsModule.clientShare.${change.employerScope ? "scopeSaved" : markOutcome(change)}`,
        ),
      );
    } catch (error) {
      // A refusal that markRefusal recognises gets its own text; any other error falls back to the
      // general server error text.
      const refusal = markRefusal(error);
      toast.error(
        refusal ? t(`documentsModule.clientShare.${refusal}`) : serverErrorText(error, t),
      );
    }
  }

  return (
    <Menu label={t("documentsModule.page.actionsOf", { title })}>
      <MenuItem icon={Download} disabled={download.pending} onClick={download.run}>
        {t("documentsModule.page.pdf")}
      </MenuItem>
      {mayChange && list.isOwner && (
        <MenuItem icon={Users} onClick={() => onAction("members")}>
          {t("documentsModule.page.share")}
        </MenuItem>
      )}
      {mayChange && (
        <MenuItem icon={FolderInput} onClick={() => onAction("folder")}>
          {t("documentsModule.page.file")}
        </MenuItem>
      )}
      <MenuSeparator />
      <ShareMenuItems onChoose={onAction} />
      {mayChange && (
        <>
          <MenuSeparator />
          <PhoneMarkItems withScope marks={document.clientVisibility} onChange={mark} />
          <MenuSeparator />
          <MenuItem danger icon={Trash2} onClick={() => onAction("delete")}>
            {t("common.delete")}
          </MenuItem>
        </>
      )}
    </Menu>
  );
}
