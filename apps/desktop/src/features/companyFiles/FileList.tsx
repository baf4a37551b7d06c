import type { StoredFile } from "@quorvex/contracts/file";
import { Badge } from "@quorvex/ui/Badge";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Spinner } from "@quorvex/ui/Spinner";
import { TableFrame, Td, Th } from "@quorvex/ui/TableParts";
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
import { formatInstantDate } from "../../shared/formats/dates.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { startFileDrag } from "./fileDrag.ts";
import { FILE_ICONS, iconForMime } from "./fileIcons.ts";
import { useMayChange } from "./ownership.ts";
import { texts } from "./texts.ts";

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
  files: StoredFile[];
  /** The file whose download address is being fetched. */
  busyId?: string;
  onAction: (action: FileAction, file: StoredFile) => unknown;
};

export function FileList({ files, busyId, onAction }: Props) {
  const t = useT(texts);
  return (
    <TableFrame label={t("companyFilesModal.title")}>
      <thead>
        <tr>
          <Th>{t("companyFilesModal.name")}</Th>
          <Th align="right">{t("companyFilesModal.size")}</Th>
          <Th>{t("companyFilesModal.uploaded")}</Th>
          <Th>
            <span className="sr-only">{t("companyFilesModal.actions")}</span>
          </Th>
        </tr>
      </thead>
      <tbody>
        {files.map((file) => (
          <tr
            key={file._id}
            draggable
            onDragStart={(event) => startFileDrag(event, file)}
            className="cursor-grab hover:bg-hover"
          >
            <Td className="w-full max-w-0">
              <FileName file={file} />
            </Td>
            <Td align="right" className="whitespace-nowrap">
              {formatFileSize(file.size)}
            </Td>
            <Td>{formatInstantDate(file.createdAt)}</Td>
            <Td align="right">
              {busyId === file._id ? <Spinner /> : <FileMenu file={file} onAction={onAction} />}
            </Td>
          </tr>
        ))}
      </tbody>
    </TableFrame>
  );
}

function FileName({ file }: { file: StoredFile }) {
  const t = useT(texts);
  const { icon: Icon, colour } = FILE_ICONS[iconForMime(file.mime)];
  return (
    <span className="flex items-center gap-2.5">
      <Icon className={colour} />
      <span className="truncate font-medium" title={file.originalName}>
        {file.originalName}
      </span>
      {file.sharedWith.length > 0 && <Badge>{t("companyFilesModal.shared")}</Badge>}
    </span>
  );
}

function FileMenu({ file, onAction }: Pick<Props, "onAction"> & { file: StoredFile }) {
  const t = useT(texts);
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
