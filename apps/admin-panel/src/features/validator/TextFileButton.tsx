/*
 * A button that lets the user choose one text file and hands its name and content to the parent.
 * The visible button clicks a hidden file input, whose change event starts the asynchronous read;
 * the result goes to onRead or onFailure.
 */
import { Button } from "@quorvex/ui/Button";
import { Upload } from "lucide-react";
import { type ChangeEvent, useRef } from "react";

export interface TextFile {
  name: string;
  text: string;
}

interface Props {
  /** File extensions; XML media types are always accepted. */
  extensions: string;
  onRead: (file: TextFile) => void;
  onFailure: (message: string) => void;
  children: string;
}

export function TextFileButton({ extensions, onRead, onFailure, children }: Props) {
  const chooser = useRef<HTMLInputElement>(null);

  function read({ target }: ChangeEvent<HTMLInputElement>) {
    // Without a file the optional call does nothing, and neither callback runs.
    const file = target.files?.[0];
    // The failure handler is the second argument of then, so it covers a failed read but not an
    // error thrown by onRead.
    file?.text().then(
      (text) => onRead({ name: file.name, text }),
      () => onFailure("Could not read file"),
    );
    // Otherwise choosing the same file again would not be a change.
    target.value = "";
  }

  return (
    <>
      <Button icon={Upload} className="max-w-full" onClick={() => chooser.current?.click()}>
        <span className="truncate">{children}</span>
      </Button>
      <input
        ref={chooser}
        type="file"
        hidden
        accept={`${extensions},text/xml,application/xml`}
        onChange={read}
      />
    </>
  );
}
