/*
 * Shows the uploads in a panel at the bottom of the page, with their state, progress or error. The
 * rows come from the files slice, and removing them dispatches back to it. Once all have finished
 * and at least one succeeded, a timer clears the successful ones, while failed rows wait for a
 * click. `UploadItem` draws a single row from its status.
 */
import { Button, IconButton } from "@quorvex/ui/Button";
import { Progress } from "@quorvex/ui/Progress";
import { Scroller } from "@quorvex/ui/Scroller";
import { Spinner } from "@quorvex/ui/Spinner";
import { CircleCheck, CircleX, Clock, X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  clearCompletedUploads,
  clearUpload,
  selectFilesUploads,
  type UploadRow,
} from "../../shared/state/slices/files.ts";
import { texts } from "./texts.ts";
import { isFinished } from "./uploadPlace.ts";

/**
 * Counted from the moment the last upload has finished, not for each row.
 */
const AUTO_DISMISS_MS = 15_000;

/** Files that failed stand first, and stay until somebody removes them: their originals may be deleted by then. */
export function UploadProgressList() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const uploads = Object.values(useAppSelector(selectFilesUploads));
  const failed = uploads.filter(({ status }) => status === "failed");
  // Both groups keep their own order: a done, b failed, c uploading becomes b, a, c.
  const rows = [...failed, ...uploads.filter((row) => !failed.includes(row))];
  const allFinished = rows.every(isFinished);
  const done = rows.filter(({ status }) => status === "done");
  // `every` is also true for an empty list, and with failed rows alone there is nothing to clear.
  // Asking for a finished success covers both.
  const isOver = allFinished && done.length > 0;
  // Reads the rows as they are when the timer fires, and removes only the successful ones. With
  // those gone `isOver` turns false, so the failed rows start no further timer.
  const clearDone = useEffectEvent(() => done.forEach(({ id }) => dispatch(clearUpload(id))));
  // An upload started during the wait makes `isOver` false, and the cleanup cancels the timer. The
  // full wait begins again when that upload has finished too.
  useEffect(() => {
    if (!isOver) return undefined;
    const timer = setTimeout(() => clearDone(), AUTO_DISMISS_MS);
    return () => clearTimeout(timer);
  }, [isOver]);

  // Must stay below the hooks, which React needs in each render, also when there are no rows.
  if (rows.length === 0) return null;
  const outcome =
    failed.length > 0
      ? t("filesModule.uploads.failed", { count: failed.length })
      : t("filesModule.uploads.done");
  // A failure isn't announced here until the other uploads have finished; its own row shows it at
  // once.
  const heading = allFinished ? outcome : t("filesModule.uploads.uploading");
  return (
    <section
      aria-label={heading}
      // In the page's flow: what it covers can be scrolled above it. The chat button is beside it.
      className="sticky bottom-5 z-30 mt-auto mr-9 w-88 self-end overflow-clip rounded-xl border bg-raised shadow-popup lg:bottom-7"
    >
      <div className="flex h-11 items-center justify-between border-b pr-2 pl-4">
        <h2 aria-live="polite" className="font-semibold">
          {heading}
        </h2>
        {rows.some(isFinished) && (
          <Button size="sm" variant="ghost" onClick={() => dispatch(clearCompletedUploads())}>
            {t("filesModule.uploads.clearAll")}
          </Button>
        )}
      </div>
      <Scroller className="max-h-64">
        <ul className="divide-y">
          {rows.map((row) => (
            <UploadItem key={row.id} row={row} onRemove={() => dispatch(clearUpload(row.id))} />
          ))}
        </ul>
      </Scroller>
    </section>
  );
}

/**
 * Waiting shows a clock, and any other unfinished status a spinner. The progress bar belongs to
 * "uploading" alone, and only finished rows can be removed.
 */
function UploadItem({ row, onRemove }: { row: UploadRow; onRemove: () => void }) {
  const t = useT(texts);
  const { status, progress, error } = row;
  // `||` rather than `??`, so an empty name is replaced by the id as well.
  const name = row.name || row.id;
  return (
    <li className="flex min-h-14 items-center gap-3 py-2 pr-2 pl-4">
      {status === "done" && <CircleCheck className="text-success" />}
      {status === "failed" && <CircleX className="text-danger" />}
      {status === "waiting" && <Clock className="text-muted" />}
      {!isFinished(row) && status !== "waiting" && <Spinner />}
      <div className="min-w-0 flex-1 text-xs">
        <p title={name} className="truncate text-sm font-medium">
          {name}
        </p>
        {status === "waiting" && <p className="text-muted">{t("filesModule.uploads.waiting")}</p>}
        {status === "uploading" && (
          <Progress hideLabel label={name} value={progress} className="mt-1.5 pr-2" />
        )}
        {status === "done" && <p className="text-muted">{t("filesModule.uploads.uploaded")}</p>}
        {status === "failed" && (
          <p role="alert" className="text-danger">
            {error}
          </p>
        )}
      </div>
      {isFinished(row) && (
        <IconButton
          icon={X}
          size="sm"
          variant="ghost"
          label={t("filesModule.uploads.remove", { name })}
          onClick={onRemove}
        />
      )}
    </li>
  );
}
