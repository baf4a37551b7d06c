import { REQUEST_LIMITS, type ThreadEntryView } from "@quorvex/contracts/serviceRequest";
import { Button } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { Form, FormActions } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { Send } from "lucide-react";
import { useState } from "react";
import { LeaveGuard } from "../../shared/components/LeaveGuard.tsx";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useSendId } from "../../shared/hooks/useSendId.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { Attachments } from "./Attachments.tsx";
import { texts } from "./texts.ts";

type Props = {
  thread: ThreadEntryView[];
  busy: boolean;
  /** Resolves with whether the reply was sent. */
  onReply: (reply: { text: string; clientId: string }) => Promise<boolean>;
};

export function Conversation({ thread, busy, onReply }: Props) {
  const t = useT(texts);
  const [typed, setTyped] = useState("");
  const text = typed.trim();
  const clientId = useSendId(typed);
  async function send() {
    if (text && (await onReply({ text, clientId }))) setTyped("");
  }
  return (
    <section className="flex flex-col gap-3 border-t pt-4">
      <h3 className="text-sm font-semibold">{t("requests.panel.conversation")}</h3>
      {thread.length === 0 && (
        <p className="text-sm text-muted">{t("requests.panel.noMessages")}</p>
      )}
      <ol className="flex flex-col gap-2 empty:hidden">
        {thread.map((entry) => (
          <li
            key={entry.id}
            className={cn(
              "flex max-w-[85%] flex-col gap-1 rounded-lg px-3 py-2 text-sm",
              entry.authorKind === "staff" ? "self-end bg-accent-soft" : "self-start bg-sunken",
            )}
          >
            <p className="text-xs text-muted">
              {entry.prevTeam
                ? t("requests.panel.previousTeam")
                : (entry.authorName ?? t(`requests.panel.author.${entry.authorKind}`))}{" "}
              · {formatDateTime(entry.at)}
            </p>
            <p className="wrap-anywhere whitespace-pre-wrap">{entry.text}</p>
            <Attachments files={entry.attachments} />
          </li>
        ))}
      </ol>
      <Form onSubmit={send}>
        <Textarea
          label={t("requests.panel.reply")}
          hint={t("requests.panel.replyHint")}
          rows={3}
          maxLength={REQUEST_LIMITS.message}
          value={typed}
          onChange={setTyped}
        />
        <LeaveGuard isChanged={() => text !== ""} />
        <FormActions>
          <Button type="submit" icon={Send} disabled={!text || busy}>
            {t("requests.panel.sendReply")}
          </Button>
        </FormActions>
      </Form>
    </section>
  );
}
