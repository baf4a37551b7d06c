/*
 * Lists files in the draggable table, with an icon chosen by MIME type and a menu of actions for
 * each file. Nothing is carried out here: a menu choice calls `onAction` with the action's name
 * and the file. While `busyId` equals a row's id, a spinner replaces that row's menu, so no
 * further action can be started from it.
 */
import type { ListedFile } from "@quorvex/contracts/file";
import { Badge } from "@quorvex/ui/Badge";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Spinner } from "@quorvex/ui/Spinner";
import {
  Download,
  FolderInput,
  Link2Off,
  Mail,
  MessageCircle,
  Pencil,
  Share2,
  Trash2,
} from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { DraggableFileTable } from "./DraggableFileTable.tsx";
import { FILE_ICONS, iconForMime } from "./fileIcons.ts";
import { useMayChange } from "./ownership.ts";
import { texts } from "./texts.ts";

/**
 * Each value except "revoke" is also the last part of a text key under `companyFilesModal.menu`. A
 * new action therefore needs a text and an item in `FileMenu`, and a branch in `FileActionDialog`
 * if it opens a dialog.
 */
export type FileAction =
  | "download"
  | "sendEmail"
  | "sendWhatsapp"
  | "share"
  | "revoke"
  | "rename"
  | "move"
  | "delete";

type Props = {
  files: ListedFile[];
  /** The file whose download address is being fetched. */
  busyId?: string;
  onAction: (action: FileAction, file: ListedFile) => unknown;
};

export function FileList({ files, busyId, onAction }: Props) {
  const t = useT(texts);
  return (
    <DraggableFileTable
      label={t("companyFilesModal.title")}
      files={files}
      renderName={(file) => <FileName file={file} />}
      renderMenu={(file) =>
        busyId === file._id ? <Spinner /> : <FileMenu file={file} onAction={onAction} />
      }
    />
  );
}

function FileName({ file }: { file: ListedFile }) {
  const t = useT(texts);
  // The MIME type gives a key, and the key gives the component and its colour class. The capital
  // in `Icon` is needed, because JSX reads a lower-case tag as an HTML element.
  const { icon: Icon, colour } = FILE_ICONS[iconForMime(file.mime)];
  return (
    <span className="flex items-center gap-2.5">
      <Icon className={colour} />
      <span className="truncate font-medium" title={file.originalName}>
        {file.originalName}
      </span>
      {file.colleaguesHaveIt && <Badge>{t("companyFilesModal.shared")}</Badge>}
    </span>
  );
}

function FileMenu({ file, onAction }: Pick<Props, "onAction"> & { file: ListedFile }) {
  const t = useT(texts);
  // The hook returns a test, which is applied to this file at once. Sharing, renaming and deleting
  // depend on it; the other actions are offered for every listed file.
  const isOwn = useMayChange()(file);
  const item = (action: FileAction, icon: typeof Mail) => (
    <MenuItem icon={icon} danger={action === "delete"} onClick={() => onAction(action, file)}>
      {action === "revoke" ? t("linkProtection.revokeMenu") : t(`companyFilesModal.menu.${action}`)}
    </MenuItem>
  );
  return (
    <Menu label={t("companyFilesModal.actionsOf", { name: file.originalName })}>
      {item("download", Download)}
      {item("sendEmail", Mail)}
      {item("sendWhatsapp", MessageCircle)}
      {isOwn && item("share", Share2)}
      {item("revoke", Link2Off)}
      {isOwn && item("rename", Pencil)}
      {item("move", FolderInput)}
      {isOwn && <MenuSeparator />}
      {isOwn && item("delete", Trash2)}
    </Menu>
  );
}
