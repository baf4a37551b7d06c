/*
 * Shows the way from the top level to the open folder as a row of buttons, and defines how the top
 * level is written as an id. The breadcrumb has no entry for the top level, so one with the id
 * `ROOT` is put in front. A click reports the entry's id as it is, whereas a dropped file is
 * reported with the id passed through `parentOf`, so the host gets null for the top level.
 */
import type { FolderLevel } from "@quorvex/contracts/api/files";
import { cn } from "@quorvex/ui/cn.ts";
import { ChevronRight } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { useFileDropTarget } from "./fileDrag.ts";
import { texts } from "./texts.ts";

/** The open folder's id while the top level is open. */
export const ROOT = "root";

/** The folder id that a write takes: null for the top level. */
export const parentOf = (folderId: string) => (folderId === ROOT ? null : folderId);

type Props = {
  breadcrumb: FolderLevel["breadcrumb"];
  folderId: string;
  /** Folders that take no files from this user. */
  foreignIds?: readonly string[];
  onOpen: (folderId: string) => void;
  onDropFile?: (fileId: string, folderId: string | null) => unknown;
};

export function FolderPath({ breadcrumb, ...props }: Props) {
  const t = useT(texts);
  const entries = [{ _id: ROOT, name: t("folderNav.root") }, ...breadcrumb];
  return (
    <nav aria-label={t("folderNav.path")} className="-ml-2 min-w-0 flex-1">
      <ol className="flex flex-wrap items-center">
        {entries.map((entry) => (
          <PathEntry key={entry._id} entry={entry} {...props} />
        ))}
      </ol>
    </nav>
  );
}

/**
 * An entry gets all that `FolderPath` gets except the breadcrumb, passed on through the rest
 * props.
 */
type EntryProps = Omit<Props, "breadcrumb"> & { entry: Props["breadcrumb"][number] };

function PathEntry({ entry: { _id, name }, folderId, foreignIds, onOpen, onDropFile }: EntryProps) {
  const t = useT(texts);
  const isCurrent = _id === folderId;
  // The open folder is left out, as a drop there would change nothing. With the path root, "f1",
  // "f2", where "f2" is open and "f1" is foreign, only the root entry takes files, and it reports
  // null.
  const drop = useFileDropTarget(
    onDropFile && !isCurrent && !foreignIds?.includes(_id)
      ? (fileId) => onDropFile(fileId, parentOf(_id))
      : undefined,
  );
  return (
    <li className="flex items-center">
      {_id !== ROOT && <ChevronRight className="text-subtle" />}
      <button
        type="button"
        {...drop.handlers}
        aria-current={isCurrent ? "location" : undefined}
        title={drop.handlers && t("folderNav.dropToMove")}
        onClick={() => onOpen(_id)}
        className={cn(
          "h-7 max-w-44 truncate rounded-md px-2 text-sm hover:bg-hover",
          isCurrent ? "font-semibold" : "text-muted",
          drop.isOver && "bg-accent-soft text-accent-ink",
        )}
      >
        {name}
      </button>
    </li>
  );
}
