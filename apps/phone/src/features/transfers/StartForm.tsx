import { lookupAgent, startTransfer } from "../../api/transfers";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Field } from "../../components/Field";
import { Footnote } from "../../components/Footnote";
import { Note } from "../../components/Note";
import { Column } from "../../components/Stack";
import { useDraft } from "../../hooks/useDraft";
import { useReopensAfterLock } from "../../hooks/useKept";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { forgetKept } from "../../session/keptWork";
import { refusals, showTransfer, useTransferWrite } from "./useTransferWrite";

interface FoundAgent {
  agentCode: string;
  officeName: string;
}

interface StartFormProps {
  linkId: string;
  onSent: () => void;
}

interface RequestFormProps extends StartFormProps {
  agent: FoundAgent;
  note: string;
  onChangeNote: (note: string) => void;
}

/** What was typed stays under it until it is sent, also when the person leaves the screen. */
export const moveKey = (linkId: string): string => `move:${linkId}`;

function RequestForm({ linkId, agent, note, onChangeNote, onSent }: RequestFormProps) {
  const t = useT();
  const { write, isBusy, feedback } = useTransferWrite();
  function send(): void {
    const start = { toAgentCode: agent.agentCode, note: note.trim() || undefined };
    write(startTransfer(linkId, start), ({ transfer }) => {
      forgetKept(moveKey(linkId));
      onSent();
      showTransfer(linkId, transfer);
    });
  }
  return (
    <>
      <Note tone="green" icon="check" title={agent.officeName} text={t("transfers.agentFound")} />
      <Field
        multiline
        label={t("transfers.noteOptional")}
        value={note}
        onChangeText={onChangeNote}
      />
      <Footnote>{t("transfers.moveNote")}</Footnote>
      {feedback}
      <Button label={t("transfers.sendRequest")} busy={isBusy} onPress={send} />
    </>
  );
}

/** Finds the new agent by its code, and asks it to take the company over. */
export function StartForm({ linkId, onSent }: StartFormProps) {
  const t = useT();
  const { values, set, isDirty } = useDraft(moveKey(linkId), {
    code: "",
    agent: null as FoundAgent | null,
    note: "",
  });
  const { code, agent, note } = values;
  useReopensAfterLock(isDirty);
  const finder = useWrite();

  function find(): void {
    if (!code.trim()) return;
    finder.run({ send: () => lookupAgent(linkId, code.trim()), onDone: set("agent") });
  }

  return (
    <Card>
      <Column gap={12}>
        <Field
          label={t("transfers.agentCode")}
          help={t("transfers.agentCodeHint")}
          error={finder.text(refusals(t)) || undefined}
          autoCapitalize="characters"
          autoCorrect={false}
          value={code}
          onChangeText={(text) => {
            set("code")(text);
            set("agent")(null);
          }}
          onSubmitEditing={find}
        />
        {agent ? (
          <RequestForm
            linkId={linkId}
            agent={agent}
            note={note}
            onChangeNote={set("note")}
            onSent={onSent}
          />
        ) : (
          <Button
            variant="soft"
            icon="search"
            label={t("transfers.findAgent")}
            busy={finder.isBusy}
            onPress={find}
          />
        )}
      </Column>
    </Card>
  );
}
