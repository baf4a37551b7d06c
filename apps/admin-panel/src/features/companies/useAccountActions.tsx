/*
 * Gives a page the two changes an admin can make to an account, and the elements that report on
 * them. Asking opens a confirmation, confirming sends the request through message.attempt, and the
 * result appears in outcome as an error line or a password notice. A page must render outcome,
 * since the confirmation dialog is part of it.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { useConfirm } from "../../shared/components/useConfirm.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { resetCompanyPassword, useSetCompanyStatusMutation } from "./companyApi.ts";

/**
 * What a page passes in to name the account it wants changed.
 */
export interface Account {
  /** The company's id. */
  id: string;
  name: string;
  status: string;
}

interface Issued {
  name: string;
  password: string;
}

/**
 * Shows the password until it is dismissed. The button turns to a check mark only after the
 * clipboard has accepted the text.
 */
function PasswordNotice({ name, password, onDismiss }: Issued & { onDismiss: () => void }) {
  // Holds the copied password itself and not a flag, so when a second reset puts a new password in
  // the same notice, the button goes back to the copy icon.
  const [copied, setCopied] = useState("");
  // A page that isn't served over HTTPS has no clipboard. One click selects the whole password.
  const copy = () =>
    navigator.clipboard?.writeText(password).then(
      () => setCopied(password),
      () => setCopied(""),
    );
  const actions = (
    <>
      <Button size="sm" icon={copied === password ? Check : Copy} onClick={copy}>
        copy
      </Button>
      <Button size="sm" variant="ghost" onClick={onDismiss}>
        dismiss
      </Button>
    </>
  );
  return (
    <Banner tone="success" title={name} actions={actions}>
      <p>
        New temporary password:{" "}
        <code className="font-mono text-base font-semibold select-all">{password}</code>
      </p>
      <p>It is shown only now. Pass it on by a safe route.</p>
    </Banner>
  );
}

export type AccountActions = ReturnType<typeof useAccountActions>;

/** The two changes to an account, with their confirmation, the error line and the password notice. */
export function useAccountActions() {
  const dispatch = useAppDispatch();
  const [setStatus, { isLoading: isSwitching }] = useSetCompanyStatusMutation();
  // The reset is dispatched by hand and has no mutation hook to report its progress, so the flag
  // is kept here.
  const [isResetting, setResetting] = useState(false);
  const [issued, setIssued] = useState<Issued | null>(null);
  const confirm = useConfirm();
  const message = useMessage();

  async function reset({ id, name }: Account) {
    setResetting(true);
    await message.attempt("Password reset failed", async () => {
      // unwrap throws when the request fails, so the notice is set only with a password the server
      // has returned. A later reset replaces it.
      const { tempPassword } = await dispatch(resetCompanyPassword(id)).unwrap();
      setIssued({ name, password: tempPassword });
    });
    setResetting(false);
  }

  function askToSwitch({ id, name, status: current }: Account) {
    // Only "inactive" leads to enabling; any other status leads to disabling. The direction is
    // fixed when the question is asked, so the dialog's words and the request agree.
    const isOff = current === "inactive";
    const status = isOff ? "active" : "inactive";
    confirm.ask({
      title: isOff ? "Enable account" : "Disable account",
      description: isOff
        ? `Enable "${name}"? The account and its managers can sign in again.`
        : `Disable "${name}"? The account and its managers lose access within a minute.`,
      confirmLabel: isOff ? "Enable" : "Disable",
      tone: isOff ? "default" : "danger",
      // Sends the status worked out above. The new state reaches the page when the mutation's tags
      // refetch the queries.
      onConfirm: () =>
        message.attempt("Status update failed", () => setStatus({ id, status }).unwrap()),
    });
  }

  return {
    isSwitching,
    isResetting,
    askToSwitch,
    askToReset: (account: Account) =>
      confirm.ask({
        title: "Reset password",
        description: `Reset password for "${account.name}"? A new temporary password will be generated.`,
        confirmLabel: "Reset password",
        tone: "danger",
        onConfirm: () => reset(account),
      }),
    /** Render it under the page's header. */
    outcome: (
      <>
        {message.line}
        {issued && <PasswordNotice {...issued} onDismiss={() => setIssued(null)} />}
        {confirm.dialog}
      </>
    ),
  };
}
