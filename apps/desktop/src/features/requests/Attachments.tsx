import type { RequestAttachment } from "@quorvex/contracts/serviceRequest";
import { Button } from "@quorvex/ui/Button";
import { Paperclip } from "lucide-react";
import { downloadFile } from "../../shared/downloadFile.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useAction } from "../../shared/hooks/useAction.ts";

export function Attachments({ files }: { files: RequestAttachment[] }) {
  const download = useAction(({ fileId, name }: RequestAttachment) =>
    downloadFile({ _id: fileId, originalName: name }),
  );
  if (files.length === 0) return null;
  return (
    <div className="flex flex-wrap items-center gap-2">
      {files.map((file) => (
        <Button key={file.fileId} size="sm" icon={Paperclip} onClick={() => download.attempt(file)}>
          <span className="max-w-52 truncate">{file.name}</span>
          <span className="font-normal text-muted">{formatFileSize(file.size)}</span>
        </Button>
      ))}
    </div>
  );
}
