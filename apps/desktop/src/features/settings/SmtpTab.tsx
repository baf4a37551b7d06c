/*
 * Lets the user set up, test, save and remove the SMTP account that mail is sent through. SmtpTab
 * loads the stored settings and shows their status, and SmtpForm edits a draft of them. Testing,
 * saving and removing share one action: each answer becomes the new starting point of the form and
 * is handed up to the tab, which updates the badge. A refused request makes the tab load the
 * settings again.
 */
import { ALLOWED_PORTS, type SmtpFields, type SmtpSettings } from "@quorvex/contracts/mail";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { Form, FormActions, FormError, FormGrid } from "@quorvex/ui/Form";
import { PasswordInput, TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { LONG_CALL } from "../../shared/api/client.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { mailSettingsAPI } from "../../shared/api/services/mail.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { half } from "../../shared/i18n/serverMessage.ts";
import { type T, texts } from "./texts.ts";

/**
 * Keyed by the status in the stored settings. Each status also has a text under
 * settings.smtp.status.
 */
const TONES = {
  off: "neutral",
  pending: "warning",
  active: "success",
  attention: "danger",
} as const;
const SECURITIES = [
  { value: "starttls", label: "STARTTLS" },
  { value: "ssl", label: "SSL/TLS" },
] as const;
/**
 * Port 465 expects TLS from the start of the connection, whereas STARTTLS upgrades a plain one.
 * That is why this port alone selects "ssl" in choosePort.
 */
const SSL_PORT = 465;

/**
 * The stored settings tell only whether there is a password, through hasPassword, so the form adds
 * a field for typing one.
 */
type Draft = SmtpFields & { password: string };

/**
 * The draft for an account that doesn't exist yet. Port 587 with "starttls" is the same pair that
 * choosePort would give.
 */
const BLANK: Draft = {
  enabled: true,
  host: "",
  port: 587,
  security: "starttls",
  username: "",
  password: "",
  fromEmail: "",
  fromName: "",
  replyTo: "",
};

/**
 * Picks the editable fields by name, which keeps status, lastTest and the like out of the draft.
 * The password starts empty even when one is stored, and null gives the values of BLANK.
 */
function draftOf(saved: SmtpSettings | null): Draft {
  const { enabled, host, port, security, username, fromEmail, fromName, replyTo } = saved ?? BLANK;
  return { enabled, host, port, security, username, fromEmail, fromName, replyTo, password: "" };
}

/** A password must go to the server that the user sees beside it. */
const LOGIN = ["host", "port", "security", "username", "password"] as const;

export function SmtpTab() {
  const t = useT(texts);
  const settings = useLoad(() => mailSettingsAPI.getSmtp(), []);
  // Undefined until the settings have loaded, and also when no account is stored, so no badge is
  // shown in either case.
  const status = settings.data?.smtp?.status;
  // Replaces only the smtp part of the loaded answer, so the badge and the form's props follow a
  // write without another request.
  const take = (smtp: SmtpSettings | null) => settings.setData((answer) => ({ ...answer, smtp }));
  return (
    <Card
      title={t("settings.smtp.title")}
      description={t("settings.smtp.description")}
      actions={
        status && (
          <Badge dot tone={TONES[status]}>
            {t(`settings.smtp.status.${status}`)}
          </Badge>
        )
      }
    >
      <DataView
        data={settings.data}
        error={settings.status === "failed" && serverErrorText(settings.error, t)}
        onRetry={settings.reload}
      >
        {({ smtp }) => <SmtpForm saved={smtp} onSaved={take} onRefused={settings.reload} />}
      </DataView>
    </Card>
  );
}

type FormProps = {
  /**
   * Null means that no account is stored. The form then sends the whole draft and offers no remove
   * button.
   */
  saved: SmtpSettings | null;
  onSaved: (smtp: SmtpSettings | null) => void;
  onRefused: () => void;
};

function SmtpForm({ saved, onSaved, onRefused }: FormProps) {
  const t = useT(texts);
  const confirm = useConfirm();
  // The values that edits are compared with. They are kept in state because the initialiser runs
  // only on mount: when a refused request reloads the settings, a new saved prop doesn't shift the
  // baseline under the user's edits.
  const [opening, setOpening] = useState(() => draftOf(saved));
  // A field's entry is false if it has no error. Both values are trimmed first, so a host of three
  // spaces counts as missing.
  const form = useForm(opening, ({ host, fromEmail }) => ({
    host: !host.trim() && t("settings.smtp.hostRequired"),
    fromEmail: !fromEmail.trim() && t("settings.smtp.fromEmailRequired"),
  }));
  // Runs all three requests, so they share one pending flag and one error. The second argument
  // selects the success text.
  const write = useAction(
    async (
      request: () => Promise<{ smtp: SmtpSettings | null }>,
      done: "testOk" | "saved" | "removed",
    ) => {
      // If the request throws, nothing below runs, and the draft stays as the user typed it.
      const { smtp } = await request();
      // The baseline and the form must get the same draft, or the form would count as changed
      // right after a write. This also clears the typed password, and after a removal, where smtp
      // is null, it brings back the blank draft.
      setOpening(draftOf(smtp));
      form.reset(draftOf(smtp));
      onSaved(smtp);
      toast.success(t(`settings.smtp.${done}`));
    },
    // A failed test is recorded on the stored settings.
    { onError: onRefused },
  );
  // The server has nothing to complete the changes of a new account from.
  const inputOf = (draft: Draft) => (saved ? changedValues(draft, opening, [LOGIN]) : draft);
  // A passed test is handled like a save: the settings in its answer become the new baseline.
  // LONG_CALL is passed to this request only, which has to wait for a mail server.
  const verify = form.submit((draft) =>
    write.attempt(() => mailSettingsAPI.verifySmtp(inputOf(draft), LONG_CALL), "testOk"),
  );
  // Stores the draft without testing it, though the same required fields are checked first.
  const save = form.submit((draft) =>
    write.attempt(() => mailSettingsAPI.saveSmtp(inputOf(draft)), "saved"),
  );
  // Takes the stored host rather than the one in the draft, so that the question names the account
  // that will be removed even if the field has been edited.
  async function remove(host: string) {
    const question = {
      title: t("settings.smtp.removeTitle"),
      message: t("settings.smtp.removeText", { host }),
      confirmLabel: t("common.remove"),
      danger: true,
    };
    // If the user declines, no request is sent and the draft is left alone.
    if (await confirm(question)) await write.attempt(() => mailSettingsAPI.deleteSmtp(), "removed");
  }
  // Sets the security that goes with the port: "465" gives 465 and "ssl", while "587" gives 587
  // and "starttls". The user can still change the security afterwards, and that doesn't alter the
  // port.
  function choosePort(port: string) {
    form.set("port", Number(port));
    form.set("security", Number(port) === SSL_PORT ? "ssl" : "starttls");
  }
  // The current port is added so that the select can show a stored port that isn't in
  // ALLOWED_PORTS. The Set drops it if it is already there: with 587 in the list, a draft on 587
  // adds no second entry.
  const ports = [...new Set([...ALLOWED_PORTS, form.values.port])].map((port) => ({
    value: String(port),
    label: String(port),
  }));

  // Submitting the form runs the test, while saving without one has a button of its own. The
  // remove button needs stored settings, because its question names their host.
  return (
    <Form onSubmit={verify} isChanged={hasChanges(form.values, opening)}>
      {saved?.needsAttention && <Banner tone="danger">{t("settings.smtp.attention")}</Banner>}
      <Checkbox label={t("settings.smtp.enabled")} {...form.flag("enabled")} />
      <FormGrid>
        <TextInput
          label={t("settings.smtp.host")}
          required
          placeholder="smtp.example.com"
          {...form.field("host")}
        />
        <div className="grid grid-cols-[2fr_3fr] gap-2">
          <CustomSelect
            label={t("settings.smtp.port")}
            options={ports}
            value={String(form.values.port)}
            onChange={choosePort}
          />
          <CustomSelect
            label={t("settings.smtp.security")}
            options={SECURITIES}
            {...form.field("security")}
          />
        </div>
        <TextInput
          label={t("settings.smtp.username")}
          autoComplete="off"
          {...form.field("username")}
        />
        <PasswordInput
          label={t("settings.smtp.password")}
          hint={saved?.hasPassword ? t("settings.passwordKept") : undefined}
          autoComplete="new-password"
          {...form.field("password")}
        />
        <TextInput
          label={t("settings.smtp.fromEmail")}
          required
          inputMode="email"
          {...form.field("fromEmail")}
        />
        <TextInput label={t("settings.smtp.fromName")} {...form.field("fromName")} />
        <TextInput
          label={t("settings.smtp.replyTo")}
          inputMode="email"
          {...form.field("replyTo")}
        />
      </FormGrid>
      {saved?.lastTest && <p className="text-sm text-muted">{lastTestText(saved.lastTest, t)}</p>}
      <FormError>{serverErrorText(write.error, t)}</FormError>
      <FormActions>
        {saved && (
          <Button
            variant="ghost"
            className="mr-auto"
            disabled={write.pending}
            onClick={() => remove(saved.host)}
          >
            {t("common.remove")}
          </Button>
        )}
        <Button disabled={write.pending} onClick={save}>
          {t("common.save")}
        </Button>
        <Button type="submit" variant="primary">
          {t("settings.smtp.test")}
        </Button>
      </FormActions>
    </Form>
  );
}

/**
 * Describes the last test kept with the settings. For a failure, a translated text for its code
 * comes first, and only if there is none does the server's own message supply the reason, through
 * half.
 */
function lastTestText(
  { at, ok, code, message }: NonNullable<SmtpSettings["lastTest"]>,
  t: T,
): string {
  const when = formatDateTime(at);
  if (ok) return t("settings.smtp.lastTestOk", { when });
  return t("settings.smtp.lastTestFailed", {
    when,
    why: t.find(`serverErrors.${code}`) ?? half(message, t.language),
  });
}
