/*
 * Lets the user choose files, lists them with a short analysis, and shows the content of one that
 * is read. Choosing files runs the analysis and adds entries to the list; the Read button
 * processes the entry's file again in full and makes it the selected one. Both go through
 * `whileBusy`, which shows the progress bar around the work. Files and results live in this
 * component's state, so they are gone once it unmounts.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { FileDrop } from "@quorvex/ui/FileDrop";
import { Progress } from "@quorvex/ui/Progress";
import { Download, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import { FileContent } from "./FileContent.tsx";
import { previewLine, SIZE_LIMIT } from "./fileText.ts";
import { type Analysis, pbuProcessor, type Processed } from "./reader/pbuProcessor.ts";
import { texts } from "./texts.ts";

/**
 * Keeps the `File` itself, so it can be read or saved later without being chosen again.
 */
interface Entry {
  id: number;
  file: File;
  analysis: Analysis;
}

interface Selected extends Entry {
  processedData: Processed;
  /** Differs for each reading, so that its tabs and pagers start afresh. */
  reading: number;
}

/** Reading blocks the page, so the progress bar must be drawn first. */
const nextPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

export function PBUFileProcessor() {
  const t = useT(texts);
  // One counter serves both entry ids and readings. Two files with the same name stay distinct,
  // and reading a file twice gives two different numbers.
  const lastId = useRef(0);
  const [entries, setEntries] = useState<Entry[]>([]);
  const [selected, setSelected] = useState<Selected | null>(null);
  const [busy, setBusy] = useState(false);

  // Errors are logged and not passed on, so the busy state is cleared after a failure as well.
  async function whileBusy(work: () => Promise<void>) {
    setBusy(true);
    await nextPaint();
    await work().catch((error: unknown) => console.error("Dosya işleme hatası:", error));
    setBusy(false);
  }

  const handleFileUpload = (files: File[]) =>
    whileBusy(async () => {
      // The id is taken before the first `await`, so ids follow the order of the chosen files
      // however long each analysis takes.
      const analysed = files.map(async (file) => ({
        id: ++lastId.current,
        file,
        analysis: await pbuProcessor.analyzeFile(file),
      }));
      // If one analysis rejects, the whole batch is dropped and nothing is added. One that
      // resolves with `success` false is still listed, with its message in the row.
      const added = await Promise.all(analysed);
      // The updater form is needed because `entries` from this closure may be out of date after
      // the waits.
      setEntries((listed) => [...listed, ...added]);
    });

  const handleProcessFile = (entry: Entry) =>
    whileBusy(async () => {
      const processedData = await pbuProcessor.processFile(entry.file);
      // Set only once the reading is done, so the previous content stays in view until then, and a
      // rejected reading leaves it there.
      setSelected({ ...entry, processedData, reading: ++lastId.current });
    });

  function handleDeleteFile(id: number) {
    setEntries(entries.filter((entry) => entry.id !== id));
    // Content must not outlive its entry, so removing the file that is shown closes it; removing
    // another leaves it open.
    if (selected?.id === id) setSelected(null);
  }

  return (
    <>
      <FileDrop label={t("backup.choose")} hideLabel multiple onFiles={handleFileUpload}>
        {t("backup.accepts", { limit: SIZE_LIMIT })}
      </FileDrop>
      {entries.length > 0 && (
        <ul aria-label={t("backup.files")} className="divide-y overflow-hidden rounded-lg border">
          {entries.map((entry) => (
            <FileRow
              key={entry.id}
              entry={entry}
              isSelected={entry.id === selected?.id}
              busy={busy}
              onRead={() => handleProcessFile(entry)}
              onRemove={() => handleDeleteFile(entry.id)}
            />
          ))}
        </ul>
      )}
      {busy && <Progress label={t("backup.busy")} value={null} />}
      {selected && <FileContent key={selected.reading} processed={selected.processedData} />}
    </>
  );
}

/**
 * The format badge needs a successful analysis; otherwise the line below turns red. Removal is
 * disabled while busy because a reading under way would select its entry at the end, bringing back
 * a file already removed from the list.
 */
function FileRow(props: {
  entry: Entry;
  isSelected: boolean;
  busy: boolean;
  onRead: () => unknown;
  onRemove: () => void;
}) {
  const t = useT(texts);
  const { file, analysis } = props.entry;
  const { name } = file;
  return (
    <li
      aria-current={props.isSelected}
      className={cn("flex items-center gap-2 px-4 py-2.5", props.isSelected && "bg-accent-soft/60")}
    >
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2">
          <span className="truncate font-semibold">{name}</span>
          {analysis.success && <Badge>{t(`backup.formats.${analysis.format}`)}</Badge>}
          <span className="shrink-0 text-sm text-muted">{formatFileSize(file.size)}</span>
        </p>
        <p
          className={cn("mt-0.5 text-xs", analysis.success ? "truncate text-muted" : "text-danger")}
        >
          {previewLine(analysis, t)}
        </p>
      </div>
      <Button size="sm" aria-label={t("backup.readFile", { name })} onClick={props.onRead}>
        {t("backup.read")}
      </Button>
      <IconButton
        size="sm"
        icon={Download}
        label={t("backup.saveFile", { name })}
        onClick={() => saveBlob(file, name)}
      />
      <IconButton
        size="sm"
        icon={Trash2}
        label={t("backup.removeFile", { name })}
        disabled={props.busy}
        onClick={props.onRemove}
      />
    </li>
  );
}
