"use client";

import { useRef, useState } from "react";
import { Alert, Spinner, Status, Waiting } from "../Notice.tsx";
import { PRIMARY_BUTTON } from "../styles.ts";
import { TextField } from "../TextField.tsx";
import {
  BUSY_TEXT,
  CHECKING_TEXT,
  NETWORK_TEXT,
  postToSite,
  removeFragment,
  useFragmentToken,
} from "./accountLink.ts";
import { entryProblem, RESET_TEXTS, resetFailureText } from "./resetTexts.ts";

interface State {
  phase: "checking" | "form" | "invalid" | "done";
  error?: string;
  isBusy?: boolean;
}

const PASSWORD_FIELD = { type: "password", autoComplete: "new-password", maxLength: 128 };

const focus = (input: HTMLInputElement | null): void => input?.focus();

function PasswordFields(props: State & { onSubmit: (password: string, repeated: string) => void }) {
  const { error, isBusy, onSubmit } = props;
  const [password, setPassword] = useState("");
  const [repeated, setRepeated] = useState("");
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit(password, repeated);
      }}
    >
      <fieldset disabled={isBusy} className="flex min-w-0 flex-col gap-4">
        <p className="-mt-4 mb-2 text-center text-balance text-muted">
          Enter a new password for your Quorvex account.
        </p>
        <TextField
          {...PASSWORD_FIELD}
          ref={focus}
          label="New password"
          hint={RESET_TEXTS.hint}
          value={password}
          onChange={setPassword}
        />
        <TextField
          {...PASSWORD_FIELD}
          label="Repeat the new password"
          value={repeated}
          onChange={setRepeated}
        />
        {error && <Alert>{error}</Alert>}
        <button type="submit" className={PRIMARY_BUTTON}>
          {isBusy && <Spinner />}
          Change password
        </button>
      </fieldset>
    </form>
  );
}

export function ResetPasswordForm() {
  const [state, setState] = useState<State>({ phase: "checking" });
  /** The link being shown. An answer for any other link is dropped. */
  const shownToken = useRef("");
  /** The link with which a password was sent, and no answer came. */
  const unansweredToken = useRef("");

  async function check(token: string): Promise<void> {
    shownToken.current = token;
    setState({ phase: "checking" });
    const answer = await postToSite("/api/password-reset/check", { token });
    if (shownToken.current !== token) return;
    if (!answer) setState({ phase: "form", error: NETWORK_TEXT });
    else if (answer.status === 200 && answer.body.valid) setState({ phase: "form" });
    else setState({ phase: "invalid", error: answer.status === 429 ? BUSY_TEXT : undefined });
  }

  async function submit(newPassword: string, repeated: string): Promise<void> {
    const error = entryProblem(newPassword, repeated);
    setState({ phase: "form", error, isBusy: !error });
    if (error) return;
    const token = shownToken.current;
    const answer = await postToSite("/api/password-reset/reset", { token, newPassword });
    if (shownToken.current !== token) return;
    if (answer?.status === 200 && answer.body.success) {
      shownToken.current = "";
      setState({ phase: "done" });
    } else if (answer?.body.code === "RESET_TOKEN_INVALID") {
      const isMaybeUsed = unansweredToken.current === token;
      setState({ phase: "invalid", error: isMaybeUsed ? RESET_TEXTS.used : undefined });
    } else {
      const failure = resetFailureText(answer);
      if (failure === RESET_TEXTS.maybeDone) unansweredToken.current = token;
      setState({ phase: "form", error: failure });
    }
  }

  useFragmentToken((token) => {
    removeFragment();
    if (!token && !shownToken.current) setState({ phase: "invalid" });
    else if (token && token !== shownToken.current) void check(token);
  });

  if (state.phase === "checking") return <Waiting>{CHECKING_TEXT}</Waiting>;
  if (state.phase === "invalid") return <Alert>{state.error ?? RESET_TEXTS.invalid}</Alert>;
  if (state.phase === "done") return <Status>{RESET_TEXTS.done}</Status>;
  return (
    <PasswordFields {...state} onSubmit={(password, repeated) => void submit(password, repeated)} />
  );
}
