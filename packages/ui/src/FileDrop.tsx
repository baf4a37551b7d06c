import { CloudUpload } from "lucide-react";
import { type ReactNode, useState } from "react";
import { cn } from "./cn.ts";
import { Field, type FieldProps, splitFieldProps } from "./Field.tsx";
import { useWords } from "./words.ts";

type Props = FieldProps & {
  onFiles: (files: File[]) => unknown;
  /** Narrows the file chooser only. Check type and size in `onFiles`: anything can be dropped. */
  accept?: string;
  multiple?: boolean;
  disabled?: boolean;
  /** A line inside the box: types and size limit, or the chosen file's name. */
  children?: ReactNode;
};

export function FileDrop(props: Props) {
  const words = useWords();
  const [field] = splitFieldProps(props);
  const [dragging, setDragging] = useState(false);
  const [isFolder, setFolder] = useState(false);
  const error = isFolder ? words.folderDropped : field.error;

  function take(list: FileList | null) {
    setFolder(false);
    const files = Array.from(list ?? []);
    if (files.length > 0) void props.onFiles(props.multiple ? files : files.slice(0, 1));
  }

  return (
    <Field {...field} error={error}>
      {(control) => (
        <div
          className={cn(
            "relative flex flex-col items-center gap-1 rounded-lg border border-dashed border-control bg-sunken px-6 py-7 text-center outline-focus transition-colors hover:bg-hover has-focus-visible:outline-2 has-disabled:opacity-50",
            error && "border-danger",
            dragging && "border-accent bg-accent-soft",
          )}
        >
          <CloudUpload className="mb-1 size-6 text-muted" />
          <p className="text-sm">
            {words.dropFiles} <span className="font-semibold text-accent-ink">{words.browse}</span>
          </p>
          {props.children && <div className="text-xs text-muted">{props.children}</div>}
          <input
            {...control}
            type="file"
            title=""
            accept={props.accept}
            multiple={props.multiple}
            disabled={props.disabled}
            onDragEnter={() => setDragging(true)}
            onDragLeave={() => setDragging(false)}
            onDrop={(event) => {
              event.preventDefault();
              setDragging(false);
              const { items, files } = event.dataTransfer;
              // The browser passes a folder as a file that can't be read.
              if (Array.from(items).some((item) => item.webkitGetAsEntry()?.isDirectory))
                setFolder(true);
              else take(files);
            }}
            onChange={(event) => {
              take(event.target.files);
              // Lets the same file be chosen again.
              event.target.value = "";
            }}
            className="absolute inset-0 size-full cursor-pointer opacity-0 file:cursor-pointer disabled:cursor-not-allowed"
          />
        </div>
      )}
    </Field>
  );
}
