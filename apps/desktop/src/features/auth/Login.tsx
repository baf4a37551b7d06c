/*
 * Signs a person in and takes them to the page they need next. A failure goes one of two ways: a
 * rate limit starts the lockout, with a countdown and a disabled button, and anything else is
 * shown as a message, with a resend link if the address isn't confirmed. The reason why the last
 * session ended shows until a sign-in fails. The address can be kept in storage for the next
 * visit.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Form, FormError } from "@quorvex/ui/Form";
import { PasswordInput, TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { Link, useLocation, useNavigate } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { login } from "../../shared/session/authSlice.ts";
import { sessionEndCode } from "../../shared/session/storedSession.ts";
import { unfinishedWork } from "../../shared/session/unfinishedWork.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { getItem, removeItem, setItem } from "../../shared/storage.ts";
import { AuthHeading, AuthLayout } from "./AuthLayout.tsx";
import { ResendLink } from "./CheckEmailCard.tsx";
import { ForgotPassword } from "./ForgotPassword.tsx";
import { countdownText, isRateLimit } from "./lockout.ts";
import { texts } from "./texts.ts";
import { useLockout } from "./useLockout.ts";

/**
 * A stored address both fills the field and ticks the box; without one, both start empty.
 */
function initialValues() {
  const email = getItem("rememberedEmail", "");
  return { email, password: "", remember: email !== "" };
}

export default function Login() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  // State is null when no navigation set it, as when the page is opened directly, so both the
  // state and its path may be absent.
  const sentFrom = (useLocation().state as { from?: string } | null)?.from;
  const lockout = useLockout();
  const [forgot, setForgot] = useState(false);
  // Passed as a function, so React calls it for the first render and keeps the answer. The banner
  // then stays the same while the page is open.
  const [endCode] = useState(sessionEndCode);
  // The password isn't trimmed, since spaces may be part of it; the address is.
  const form = useForm(initialValues, ({ email, password }) => ({
    email: !email.trim() && t("login.emailRequired"),
    password: !password && t("login.passwordRequired"),
  }));

  const signIn = useAction(
    async ({ email, password, remember }: typeof form.values) => {
      // Happens before the request, so the choice is kept even when the sign-in fails. Clearing
      // the box removes an address stored earlier.
      if (remember) setItem("rememberedEmail", email);
      else removeItem("rememberedEmail");
      // The unwrap turns a rejected login into a throw, which skips the navigation and brings the
      // failure to onError.
      const { user } = await dispatch(login({ email: email.trim(), password })).unwrap();
      // Work that this user left unfinished comes first, then the page they were sent from, then
      // the start page. Someone sent from "/modules" with no such work returns to "/modules". The
      // lookup uses the id of the user who just signed in, so it must wait for the answer.
      const path = unfinishedWork(user._id)?.path ?? sentFrom ?? "/";
      // Replaces the history entry, so that going back doesn't lead to the sign-in page.
      await navigate(path, { replace: true });
    },
    { onError: (failure) => isRateLimit(failure) && lockout.start() },
  );
  // A rate limit is left out here because the lockout banner already reports it.
  const refusal = signIn.error && !isRateLimit(signIn.error) ? signIn.error : null;

  // An end code without a text of its own falls back to the text for a revoked token. The
  // forgotten password dialog mounts only when opened, so it starts with the address typed by
  // then, and it sits outside the form, apart from the sign-in fields.
  return (
    <AuthLayout>
      <AuthHeading title={t("login.title")}>{t("login.text")}</AuthHeading>
      <Form onSubmit={form.submit(signIn.attempt)}>
        {lockout.isLocked && (
          <Banner tone="warning" title={t("login.lockedTitle")}>
            {t("login.lockedText")}{" "}
            <span role="timer" className="font-semibold tabular-nums">
              {countdownText(lockout.seconds)}
            </span>
          </Banner>
        )}
        {endCode && !signIn.error && (
          <Banner>{t.find(`serverErrors.${endCode}`) ?? t("serverErrors.TOKEN_REVOKED")}</Banner>
        )}
        <FormError>{serverErrorText(refusal, t)}</FormError>
        {refusal?.code === "EMAIL_NOT_VERIFIED" && <ResendLink email={form.values.email.trim()} />}
        <TextInput
          label={t("login.email")}
          type="email"
          autoComplete="username"
          {...form.field("email")}
        />
        <PasswordInput
          label={t("login.password")}
          autoComplete="current-password"
          {...form.field("password")}
        />
        <div className="flex items-center justify-between gap-3">
          <Checkbox label={t("login.rememberMe")} {...form.flag("remember")} />
          <Button variant="link" onClick={() => setForgot(true)}>
            {t("login.forgot.link")}
          </Button>
        </div>
        <Button type="submit" variant="primary" disabled={lockout.isLocked} className="mt-1 h-10">
          {t("login.submit")}
        </Button>
      </Form>
      <p className="border-t pt-5 text-center text-sm text-muted">
        {t("login.noAccount")}{" "}
        <Link to="/register" className="link">
          {t("login.register")}
        </Link>
      </p>
      {forgot && <ForgotPassword email={form.values.email} onClose={() => setForgot(false)} />}
    </AuthLayout>
  );
}
