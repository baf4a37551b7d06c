/** The two sections of `ShareDocumentModal`. */
import { Avatar } from "@quorvex/ui/Avatar";
import { Button } from "@quorvex/ui/Button";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Check, FolderPlus, FolderX, Users } from "lucide-react";
import { type ReactNode, useId } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { FolderBadge } from "./FolderCard.tsx";
import { badgeLetters, type MemberOption } from "./teamShares.ts";
import { texts } from "./texts.ts";

const LIST = "divide-y overflow-clip rounded-lg border";
/**
 * `relative` anchors the radio that `FolderSection` stretches over the whole row, and
 * `has-checked` tints the row by the state of the input inside it.
 */
const ROW =
  "relative flex min-h-14 cursor-pointer items-center gap-3 px-3 py-2 hover:bg-hover has-checked:bg-accent-soft/60";

/**
 * `min-w-0` lets this flex child shrink below the width of its text. Without it a long name would
 * not be cut but would push the input outwards.
 */
function RowText({ name, detail }: { name: string; detail?: string }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="block truncate font-medium">{name}</span>
      <span className="block truncate text-xs text-muted">{detail}</span>
    </span>
  );
}

type MemberProps = {
  members: MemberOption[];
  /**
   * May hold ids that have no row in `members`; toggling another box keeps them.
   */
  selectedIds: string[];
  onChange: (ids: string[]) => void;
};

/**
 * Holds no selection of its own: each toggle hands a new array to `onChange`. With a and b
 * selected, ticking c gives a, b, c, and clearing a gives b.
 */
export function MemberSection({ members, selectedIds, onChange }: MemberProps) {
  const t = useT(texts);
  if (members.length === 0)
    return (
      <EmptyState
        compact
        icon={Users}
        title={t("documentsModule.shareModal.noMembers")}
        description={t("documentsModule.shareModal.noMembersText")}
      />
    );
  return (
    <div className={LIST}>
      {members.map(({ userId, userName, email }) => (
        <label key={userId} className={ROW}>
          <Avatar name={userName} initials={badgeLetters(userName)} />
          <RowText name={userName} detail={email} />
          <input
            type="checkbox"
            className="size-4 cursor-pointer accent-accent"
            checked={selectedIds.includes(userId)}
            onChange={({ target }) =>
              onChange(
                target.checked
                  ? [...selectedIds, userId]
                  : selectedIds.filter((id) => id !== userId),
              )
            }
          />
        </label>
      ))}
    </div>
  );
}

type FolderProps = {
  /**
   * `null` stands for no folder, and it is also the id of the last row.
   */
  folderId: string | null;
  onChange: (folderId: string | null) => void;
  onCreate: () => void;
};

export function FolderSection({ folderId, onChange, onCreate }: FolderProps) {
  const t = useT(texts);
  // The browser treats radios with the same name as one group, so the name must be unique to this
  // instance.
  const group = useId();
  const folders = useAppSelector((state) => state.folders.items);
  // Called as a plain function, not used as a component: a component defined during rendering
  // would be a new type each time, and its radio would be mounted again and lose the focus. The
  // radio is transparent but covers the row, so it still takes clicks and the keyboard. What the
  // user sees instead is the tint, the check mark and the outline on keyboard focus.
  const option = (id: string | null, badge: ReactNode, name: string, detail?: string) => (
    <label
      key={id}
      className={`${ROW} -outline-offset-2 outline-focus has-focus-visible:outline-2`}
    >
      <input
        type="radio"
        name={group}
        checked={id === folderId}
        onChange={() => onChange(id)}
        className="absolute inset-0 size-full cursor-pointer opacity-0"
      />
      {badge}
      <RowText name={name} detail={detail} />
      {id === folderId && <Check className="text-accent-ink" />}
    </label>
  );
  // The new folder button stands outside the radio group, because it opens a dialog and is not one
  // of the choices.
  return (
    <>
      <div className="flex items-center justify-between gap-4">
        <p className="text-sm text-muted">{t("documentsModule.shareModal.folderHint")}</p>
        <Button size="sm" icon={FolderPlus} onClick={onCreate}>
          {t("documentsModule.shareModal.newFolder")}
        </Button>
      </div>
      <div role="radiogroup" aria-label={t("documentsModule.shareModal.folder")} className={LIST}>
        {folders.map(({ _id, name, color, documentCount: count }) =>
          option(
            _id,
            <FolderBadge color={color} />,
            name,
            t("documentsModule.shareModal.folderDocCount", { count }),
          ),
        )}
        {option(
          null,
          <FolderX className="mx-2.5 text-subtle" />,
          t("documentsModule.shareModal.noFolder"),
        )}
      </div>
    </>
  );
}
