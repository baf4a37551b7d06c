/*
 * Keeps the choices of a members tab and a folder tab in local state and sends them only on Save.
 * `shareChanges` compares the ticked members with the document's present shares; the additions go
 * out in one request, the removals one by one, and the folder move comes last. When the document
 * carries only some of its recipients, the full record is loaded first and the members tab waits
 * for it. A folder made from here is created at once, before Save, and then preselected.
 */
import type { DocumentSummary } from "@quorvex/contracts/api/documents";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog } from "@quorvex/ui/Dialog";
import { Tabs } from "@quorvex/ui/Tabs";
import { Folder, Share2, Users } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { documentsAPI } from "../../shared/api/services/documents.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import {
  moveDocumentToFolder,
  shareDocument,
  unshareDocument,
} from "../../shared/state/slices/documents.ts";
import { createFolder } from "../../shared/state/slices/folders.ts";
import { CreateFolderDialog } from "../files/CreateFolderDialog.tsx";
import { FolderSection, MemberSection } from "./ShareSections.tsx";
import { type MemberOption, shareChanges, teamShareIds } from "./teamShares.ts";
import { texts } from "./texts.ts";

export type ShareSection = "members" | "folder";

type Props = {
  /** The store's current copy, so that a second try repeats only what failed. */
  document: DocumentSummary;
  /** Without them the dialog offers only the folders. */
  members?: MemberOption[];
  /**
   * Picks only the tab that is open at first; later switches live in the component's state.
   */
  section: ShareSection;
  /**
   * Called after a successful move, just before `onClose`. A save that changes shares alone
   * doesn't call it.
   */
  onFiled: () => void;
  onClose: () => void;
};

/** Save applies the choices of both sections. */
export function ShareDocumentModal({ document, members, onFiled, onClose, ...props }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { _id: id } = document;
  // A list gives only the first recipients.
  const isWhole = document.sharedWith.length === document.sharedWithCount;
  const record = useLoad(() => documentsAPI.get(id), [id], {
    enabled: members !== undefined && !isWhole,
  });
  // Undefined means that the recipients aren't known yet, an empty array that there are none. The
  // members tab depends on this difference.
  const sharedWith = isWhole ? document.sharedWith : record.data?.data.sharedWith;
  const [section, setSection] = useState(props.section);
  // The initializer runs once. If the recipients are still loading then, this stays undefined
  // until the first click on a checkbox, and `selectedIds` follows the loaded record meanwhile.
  const [chosenIds, setChosenIds] = useState(() => sharedWith && teamShareIds(sharedWith));
  const selectedIds = chosenIds ?? (sharedWith && teamShareIds(sharedWith));
  const [folderId, setFolderId] = useState(document.folderId ?? null);
  const [isCreating, setCreating] = useState(false);
  // While the recipients are unknown, the empty fallbacks give neither targets nor removals, so a
  // Save from the folder tab sends no share request.
  const { targets, removedIds } = shareChanges(sharedWith ?? [], selectedIds ?? [], members ?? []);
  // A missing `folderId` and `null` both mean no folder. Without the fallback, an unfiled document
  // would count as moved from the start.
  const isMoved = folderId !== (document.folderId ?? null);

  const save = useAction(async () => {
    // `unwrap` throws when the request was rejected, so the steps after it, `onClose` included,
    // are not reached.
    if (targets.length > 0) await dispatch(shareDocument({ id, targets })).unwrap();
    // The first failure must stop the rest.
    for (const userId of removedIds) await dispatch(unshareDocument({ id, userId })).unwrap();
    if (isMoved) {
      await dispatch(moveDocumentToFolder({ id, folderId })).unwrap();
      onFiled();
    }
    onClose();
  });

  // The folder is selected only after its creation has succeeded. The document itself moves on
  // Save.
  async function create(name: string, color: string) {
    setFolderId((await dispatch(createFolder({ name, color })).unwrap())._id);
  }

  return (
    <>
      <Dialog
        icon={Share2}
        title={t("documentsModule.shareModal.title")}
        description={document.title}
        onClose={onClose}
        isChanged={targets.length + removedIds.length > 0 || isMoved}
        onSubmit={save.attempt}
        submitLabel={t("common.save")}
      >
        <Tabs
          label={t("documentsModule.shareModal.title")}
          className="min-h-64"
          tabs={[
            members !== undefined && {
              value: "members",
              icon: Users,
              label: t("documentsModule.shareModal.members"),
            },
            { value: "folder", icon: Folder, label: t("documentsModule.shareModal.folder") },
          ]}
          value={section}
          onChange={setSection}
        >
          {section === "members" && members ? (
            <DataView
              data={selectedIds}
              isEmpty={() => false}
              error={serverErrorText(record.error, t)}
              onRetry={record.reload}
            >
              {(ids) => (
                <MemberSection members={members} selectedIds={ids} onChange={setChosenIds} />
              )}
            </DataView>
          ) : (
            <FolderSection
              folderId={folderId}
              onChange={setFolderId}
              onCreate={() => setCreating(true)}
            />
          )}
        </Tabs>
      </Dialog>
      {isCreating && <CreateFolderDialog onSubmit={create} onClose={() => setCreating(false)} />}
    </>
  );
}
