import { Plus } from "lucide-react";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** Shown while the pointer is over its `group`. It is no tab stop: a week has 336, and the page has "New event". */
export function AddButton({ start, onAdd }: { start: Date; onAdd: (start: Date) => void }) {
  const t = useT(texts);
  return (
    <button
      type="button"
      tabIndex={-1}
      title={t("calendar.modal.newEvent")}
      aria-label={t("calendar.modal.newEventAt", { when: formatDateTime(start) })}
      onClick={() => onAdd(start)}
      className="absolute top-0.5 right-0.5 z-10 hidden size-6 items-center justify-center rounded-md bg-accent-soft text-accent-ink group-hover:flex"
    >
      <Plus className="size-3.5" />
    </button>
  );
}
