import { setStringAsync } from "expo-clipboard";
import { Share } from "react-native";
import { useState } from "react";
import { createTransferCode, revokeTransferCode } from "../../api/transfers";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { Note } from "../../components/Note";
import { Column } from "../../components/Stack";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { useTransferWrite } from "./useTransferWrite";

interface Code {
  code: string;
  expiresAt: string;
}

function CodeCard({ code, expiresAt, onRevoke }: Code & { onRevoke: () => void }) {
  const t = useT();
  const [isCopied, setIsCopied] = useState(false);
  const copy = (): void => void setStringAsync(code).then(setIsCopied, () => setIsCopied(false));
  return (
    <Card>
      <Column gap={8}>
        <Footnote>{t("transfers.transferCode")}</Footnote>
        <AppText variant="title" selectable tabular testID="transfer.code">
          {code}
        </AppText>
        <Footnote>{`${t("transfers.expires")} ${formatDate(expiresAt)}`}</Footnote>
        {/* A browser may have no share sheet. */}
        <Button
          icon="share"
          label={t("transfers.shareCode")}
          onPress={() => void Share.share({ message: code }).catch(copy)}
        />
        <Button
          variant="soft"
          icon={isCopied ? "check" : "copy"}
          label={t(isCopied ? "transfers.codeCopied" : "transfers.copyCode")}
          onPress={copy}
        />
        <Button variant="danger" label={t("transfers.revokeCode")} onPress={onRevoke} />
      </Column>
    </Card>
  );
}

/** The server keeps only a hash of the code, so it can be shown only until the screen is left. */
export function TransferCode({ linkId }: { linkId: string }) {
  const t = useT();
  const { write, isBusy, feedback } = useTransferWrite();
  const [code, setCode] = useState<Code | "revoked" | null>(null);
  const create = (): void => write(createTransferCode(linkId), setCode);
  const revoke = (): void => write(revokeTransferCode(linkId), () => setCode("revoked"));
  return (
    <>
      {code === "revoked" && <Note tone="green" icon="check" title={t("transfers.codeRevoked")} />}
      {code && code !== "revoked" ? (
        <CodeCard {...code} onRevoke={revoke} />
      ) : (
        <Button
          variant="soft"
          icon="key"
          label={t("transfers.createCode")}
          busy={isBusy}
          onPress={create}
        />
      )}
      {feedback}
    </>
  );
}
