import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { type ReactNode, useEffect, useState } from "react";
import { serverErrorText } from "../api/serverErrorText.ts";
import { useLoad } from "../hooks/useLoad.ts";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

const SLOW_MS = 400;

interface Props<Record> {
  id: string;
  read: (id: string) => Promise<{ data: Record }>;
  title: string;
  onClose: () => void;
  /** The dialog that edits the record. */
  children: (record: Record) => ReactNode;
}

/**
 * Reads the whole record before a dialog edits it: a list has only the start of its texts. Only a slow
 * or failed read shows a dialog of its own, so that an ordinary one opens without a flicker.
 */
export function ReadFirst<Record>({ id, read, title, onClose, children }: Props<Record>) {
  const t = useT(sharedTexts);
  const record = useLoad(() => read(id), [id]);
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, []);

  if (record.data) return children(record.data.data);
  if (!record.error && !isSlow) return null;
  return (
    <Dialog title={title} onClose={onClose} footer={<DialogCancel />}>
      <DataView
        data={undefined}
        loading={record.isFetching}
        error={serverErrorText(record.error, t)}
        onRetry={record.reload}
      >
        {() => null}
      </DataView>
    </Dialog>
  );
}
