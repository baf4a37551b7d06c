import { useState } from "react";
import { lookupAgent, startTransfer } from "../../api/transfers";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { Note } from "../../components/Note";
import { Column } from "../../components/Stack";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { refusalText, useTransferWrite } from "./useTransferWrite";

interface FoundAgent {
  agentCode: string;
  officeName: string;
}

interface StartFormProps {
  linkId: string;
  onSent: (transferId: string) => void;
}

function RequestForm({ linkId, agent, onSent }: StartFormProps & { agent: FoundAgent }) {
  const t = useT();
  const { write, isBusy, feedback } = useTransferWrite();
  const [note, setNote] = useState("");
  function send(): void {
    const start = { toAgentCode: agent.agentCode, note: note.trim() || undefined };
    write("transfer_start", async (token) =>
      onSent((await startTransfer(linkId, start, token)).transfer.id),
    );
  }
  return (
    <>
      <Note tone="green" icon="check" title={agent.officeName} text={t("transfers.agentFound")} />
      <Field multiline label={t("transfers.noteOptional")} value={note} onChangeText={setNote} />
      <Footnote>{t("transfers.moveNote")}</Footnote>
      {feedback}
      <Button label={t("transfers.sendRequest")} busy={isBusy} onPress={send} />
    </>
  );
}

/** Finds the new agent by its code, and asks it to take the company over. */
export function StartForm({ linkId, onSent }: StartFormProps) {
  const t = useT();
  const [code, setCode] = useState("");
  const [agent, setAgent] = useState<FoundAgent | null>(null);
  const [failure, setFailure] = useState<string>();
  const [isFinding, run] = useBusy();

  function find(): void {
    if (!code.trim()) return;
    setFailure(undefined);
    run(() =>
      lookupAgent(linkId, code.trim()).then(setAgent, (error: unknown) =>
        setFailure(refusalText(error, t)),
      ),
    );
  }

  return (
    <Card>
      <Column gap={12}>
        <Field
          label={t("transfers.agentCode")}
          help={t("transfers.agentCodeHint")}
          error={failure}
          autoCapitalize="characters"
          autoCorrect={false}
          value={code}
          onChangeText={(text) => {
            setCode(text);
            setAgent(null);
          }}
          onSubmitEditing={find}
        />
        {agent ? (
          <RequestForm linkId={linkId} agent={agent} onSent={onSent} />
        ) : (
          <Button
            variant="soft"
            icon="search"
            label={t("transfers.findAgent")}
            busy={isFinding}
            onPress={find}
          />
        )}
      </Column>
    </Card>
  );
}
