/*
 * Shows one note with its title, text, subject, reminder, status and creation date, and a menu to
 * edit, copy or delete it. Copying is handled here, while editing and deleting are handed to the
 * parent through callbacks. The one piece of state is the short-lived mark that says something was
 * copied.
 */
import type { NoteView } from "@quorvex/contracts/note";
import { Badge } from "@quorvex/ui/Badge";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { toast } from "@quorvex/ui/toast.ts";
import { Bell, Building2, Copy, Pencil, Trash2 } from "lucide-react";
import { useState } from "react";
import { formatDateTime, formatInstantDate } from "../../shared/formats/dates.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { playCopySound } from "./copySound.ts";
import { texts } from "./texts.ts";

/**
 * Looked up by the note's status, so it needs an entry for each value a status can have;
 * "important", for example, gives the warning tone.
 */
const TONES = { normal: "neutral", important: "warning", attention: "danger" } as const;
/**
 * How long the copied badge stays beside the title, in milliseconds.
 */
const COPIED_MARK_MS = 1_000;

interface NoteCardProps {
  note: NoteView;
  /**
   * Both callbacks just report the choice. The parent knows which note the card belongs to and
   * opens the dialog.
   */
  onEdit: () => void;
  onDelete: () => void;
}

export function NoteCard({ note, onEdit, onDelete }: NoteCardProps) {
  const t = useT(texts);
  const [isCopied, setIsCopied] = useState(false);
  const { title, description, company, employee, reminder, status } = note;
  const copy = useAction(async (text: string) => {
    // Writing to the clipboard can be refused by the browser. Waiting for it first means that the
    // sound, the toast and the badge appear only after the text was really copied.
    await navigator.clipboard.writeText(text);
    playCopySound();
    toast.success(t("common.copied"));
    setIsCopied(true);
    setTimeout(() => setIsCopied(false), COPIED_MARK_MS);
  });

  // The text keeps its line breaks and is cut after six lines, while copying takes it whole.
  // Copying the text is disabled for a note without any. In the company line, filter drops a
  // missing employee before the join, so a company alone appears without a trailing dot. A
  // reminder that is not enabled isn't shown.
  return (
    <article
      aria-label={title}
      className="flex min-w-0 flex-col rounded-xl border bg-surface shadow-card"
    >
      <div className="flex grow flex-col gap-2 px-5 py-4">
        <div className="flex items-start gap-2">
          <h2 className="min-w-0 grow pt-1 font-semibold wrap-break-word">{title}</h2>
          {isCopied && <Badge tone="success">{t("common.copied")}</Badge>}
          <Menu label={t("notesModule.card.actions", { title })}>
            <MenuItem icon={Pencil} onClick={onEdit}>
              {t("common.edit")}
            </MenuItem>
            <MenuItem icon={Copy} onClick={() => copy.run(title)}>
              {t("notesModule.card.copyTitle")}
            </MenuItem>
            <MenuItem icon={Copy} disabled={!description} onClick={() => copy.run(description)}>
              {t("notesModule.card.copyText")}
            </MenuItem>
            <MenuSeparator />
            <MenuItem danger icon={Trash2} onClick={onDelete}>
              {t("common.delete")}
            </MenuItem>
          </Menu>
        </div>
        <p className="line-clamp-6 grow text-sm whitespace-pre-line text-muted wrap-break-word">
          {description}
        </p>
        {company && (
          <p className="flex items-center gap-2 text-sm">
            <Building2 className="size-4 shrink-0 text-subtle" />
            <span className="truncate">
              {[company.companyName, employee && fullName(employee)].filter(Boolean).join(" · ")}
            </span>
          </p>
        )}
        {reminder.enabled && (
          <p className="flex items-center gap-2 text-sm tabular-nums">
            <Bell
              aria-label={t("notesModule.card.reminder")}
              className="size-4 shrink-0 text-subtle"
            />
            {formatDateTime(reminder.date)}
          </p>
        )}
      </div>
      <footer className="flex items-center justify-between border-t px-5 py-2.5 text-xs text-muted">
        <Badge dot tone={TONES[status]}>
          {t(`notesModule.createModal.status.${status}`)}
        </Badge>
        <time dateTime={note.createdAt}>{formatInstantDate(note.createdAt)}</time>
      </footer>
    </article>
  );
}
