/*
 * Turns the action chosen in a document's menu into one dialog for that document. A chain of early
 * returns picks the email, WhatsApp, link, revoke or delete dialog, and an action that matches
 * none of them becomes the section of the sharing modal. Deleting is the one change carried out
 * here. The page owns the open state, so a dialog goes away through onClose.
 */
import type { DocumentSummary } from "@quorvex/contracts/api/documents";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { deleteDocument } from "../../shared/state/slices/documents.ts";
import { RevokeLinksModal } from "../sharing/RevokeLinksModal.tsx";
import { SendEmailModal } from "../sharing/SendEmailModal.tsx";
import { SendWhatsappModal } from "../sharing/SendWhatsappModal.tsx";
import { ShareLinkModal } from "../sharing/ShareLinkModal.tsx";
import type { ShareAction } from "../sharing/ShareMenuItems.tsx";
import { ShareDocumentModal, type ShareSection } from "./ShareDocumentModal.tsx";
import type { MemberOption } from "./teamShares.ts";
import { texts } from "./texts.ts";

/**
 * An action added here without its own branch below reaches ShareDocumentModal as its section, so
 * it has to be a ShareSection or get a return of its own.
 */
export type DocumentAction = ShareAction | ShareSection | "delete";

type Props = {
  action: DocumentAction;
  document: DocumentSummary;
  members?: MemberOption[];
  /** A document has entered or left a library folder. */
  onFoldersChanged: () => void;
  onClose: () => void;
};

/** The dialog that an item of a document's menu opens. */
export function DocumentDialog({ action, document, members, onFoldersChanged, onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { _id: id, title } = document;
  // unwrap makes a rejected delete throw, which skips the folder refresh below it.
  const remove = useAction(async (reason: string) => {
    await dispatch(deleteDocument({ id, reason })).unwrap();
    // An unfiled document belongs to no folder, so its deletion leaves the folder cards as they
    // are.
    if (document.folderId) onFoldersChanged();
  });

  if (action === "email") return <SendEmailModal doc={document} onClose={onClose} />;
  if (action === "whatsapp")
    return <SendWhatsappModal doc={document} linkKind="document" onClose={onClose} />;
  if (action === "copyLink")
    return <ShareLinkModal kind="document" resourceId={id} title={title} onClose={onClose} />;
  if (action === "revokeLinks")
    return <RevokeLinksModal kind="document" id={id} title={title} onClose={onClose} />;
  // onClose is chained to the attempt, so a rejected promise leaves the dialog open.
  if (action === "delete")
    return (
      <ConfirmDeleteModal
        title={t("documentsModule.page.deleteTitle")}
        itemName={title}
        onConfirm={(reason) => remove.attempt(reason).then(onClose)}
        onClose={onClose}
      />
    );
  // The optional chaining keeps members undefined when the caller passes none, as the page does
  // for users without owner rights.
  return (
    <ShareDocumentModal
      document={document}
      // Its author sees a document anyway.
      members={members?.filter(({ userId }) => userId !== document.ownerId)}
      section={action}
      onFiled={onFoldersChanged}
      onClose={onClose}
    />
  );
}
