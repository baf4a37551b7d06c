import type { RequestAttachment } from "@quorvex/contracts/serviceRequest";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Paperclip } from "lucide-react";
import { downloadFile } from "../../shared/downloadFile.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { texts } from "./texts.ts";

/** The server gives uploads from the phone app to the account owner only. */
export function Attachments({ files }: { files: RequestAttachment[] }) {
  const t = useT(texts);
  const isMember = useUser()?.type === "team";
  const download = useAction(({ fileId, name }: RequestAttachment) =>
    downloadFile({ _id: fileId, originalName: name }),
  );
  if (files.length === 0) return null;
  return (
    <div className="flex flex-wrap items-center gap-2">
      {files.map((file) =>
        isMember ? (
          <Badge key={file.fileId} icon={Paperclip}>
            {file.name}
          </Badge>
        ) : (
          <Button
            key={file.fileId}
            size="sm"
            icon={Paperclip}
            onClick={() => download.attempt(file)}
          >
            <span className="max-w-52 truncate">{file.name}</span>
            <span className="font-normal text-muted">{formatFileSize(file.size)}</span>
          </Button>
        ),
      )}
      {isMember && <span className="text-xs text-muted">{t("requests.panel.ownerOpens")}</span>}
    </div>
  );
}
