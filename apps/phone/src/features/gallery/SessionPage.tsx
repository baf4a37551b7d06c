import { useState } from "react";
import { requestDataExport } from "../../api/me";
import { completeAttachment, presignAttachment } from "../../api/requests";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { Tag } from "../../components/Tag";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useUpload } from "../../hooks/useUpload";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";

/** Step-up and uploads. They call the mobile API, so somebody must be signed in. */
export function SessionPage() {
  const linkId = useActiveLink().linkId ?? "";
  const [status, setStatus] = useState("none");
  const { confirm, sheet } = useConfirmedWrite();
  const upload = useUpload({
    presign: (file) => presignAttachment(linkId, file),
    complete: (fileId) => completeAttachment(linkId, fileId),
  });
  const exportData = (): void =>
    confirm(
      requestDataExport(),
      { onDone: (answer) => setStatus(answer.status) },
      "To download your data.",
    );
  return (
    <FormScreen title="Session">
      <Button label="Export" onPress={exportData} />
      <Tag label="Export" value={status} />
      <Button
        variant="soft"
        label="Attach"
        disabled={!linkId}
        onPress={() => void upload.pick("file")}
      />
      {upload.items.map((item) => (
        <Tag key={item.id} label={item.name} value={item.status} />
      ))}
      <ErrorLine text={upload.error} />
      {sheet}
    </FormScreen>
  );
}
