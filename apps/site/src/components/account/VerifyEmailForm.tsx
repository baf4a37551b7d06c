"use client";

import { useRef, useState } from "react";
import { Alert, Status, Waiting } from "../Notice.tsx";
import { PRIMARY_BUTTON, SECONDARY_BUTTON } from "../styles.ts";
import {
  BUSY_TEXT,
  CHECKING_TEXT,
  NETWORK_TEXT,
  postToSite,
  removeFragment,
  useFragmentToken,
} from "./accountLink.ts";

const TEXTS = {
  ready:
    "Press the button below to confirm that this email address is yours. Nothing is confirmed until you press it.",
  invalid:
    "This confirmation link is invalid, has expired or was already used. Open Quorvex, sign in, and choose “Send the link again” to get a new one. If you already confirmed your address, just sign in.",
  done: "Your email address is confirmed. Open Quorvex and sign in with your email address and password.",
};

const STEPS = {
  check: { path: "/api/email-verify/check", during: "checking", proof: "valid", after: "ready" },
  confirm: { path: "/api/email-verify", during: "confirming", proof: "success", after: "done" },
} as const;

type Step = keyof typeof STEPS;
type State =
  | { phase: "checking" | "ready" | "confirming" | "invalid" | "done" }
  | { phase: "error"; text: string; failedStep: Step };

/** Only the button confirms, so a mail scanner that opens the link confirms nothing. */
export function VerifyEmailForm() {
  const [state, setState] = useState<State>({ phase: "checking" });
  const heldToken = useRef("");

  async function run(step: Step): Promise<void> {
    const token = heldToken.current;
    if (!token) return;
    const { path, during, proof, after } = STEPS[step];
    if (step === "confirm") removeFragment();
    setState({ phase: during });
    const answer = await postToSite(path, { token });
    if (heldToken.current !== token) return;

    const succeeded = answer?.status === 200 && answer.body[proof] === true;
    if (succeeded || answer?.body.code === "EMAIL_VERIFY_TOKEN_INVALID") {
      if (step === "confirm") heldToken.current = "";
      setState({ phase: succeeded ? after : "invalid" });
    } else {
      const text = answer?.status === 429 ? BUSY_TEXT : NETWORK_TEXT;
      setState({ phase: "error", text, failedStep: step });
    }
  }

  useFragmentToken((token) => {
    if (!token && !heldToken.current) setState({ phase: "invalid" });
    if (!token || token === heldToken.current) return;
    heldToken.current = token;
    void run("check");
  });

  switch (state.phase) {
    case "checking":
      return <Waiting>{CHECKING_TEXT}</Waiting>;
    case "confirming":
      return <Waiting>Confirming your address…</Waiting>;
    case "done":
      return <Status>{TEXTS.done}</Status>;
    case "invalid":
      return <Alert>{TEXTS.invalid}</Alert>;
    case "ready":
      return (
        <>
          <p className="-mt-4 mb-2 text-center leading-relaxed text-balance text-muted">
            {TEXTS.ready}
          </p>
          <button type="button" className={PRIMARY_BUTTON} onClick={() => void run("confirm")}>
            Confirm my email address
          </button>
        </>
      );
    case "error":
      return (
        <>
          <Alert>{state.text}</Alert>
          <button
            type="button"
            className={SECONDARY_BUTTON}
            onClick={() => void run(state.failedStep)}
          >
            Try again
          </button>
        </>
      );
  }
}
