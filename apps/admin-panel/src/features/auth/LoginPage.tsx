/*
 * Signs an administrator in with email and password. A successful login only stores the
 * credentials; the changed store then makes the page render a redirect to the dashboard. A failed
 * attempt leaves the form in place with a message, and someone whose session ended is told so
 * before trying again.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Form } from "@quorvex/ui/Form";
import { BrandMark } from "@quorvex/ui/Logo";
import { PasswordInput, TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { Navigate } from "react-router";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { useLoginMutation } from "../../shared/session/authApi.ts";
import { selectIsAuthenticated, setCredentials } from "../../shared/session/authSlice.ts";
import { hasKeptDrafts } from "../../shared/state/drafts.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";

/** The kit's inputs only mark a field as required. This makes the browser check it too. */
function checkedByBrowser(input: HTMLInputElement | null): void {
  // React also calls a ref with null when the input goes away, hence the check.
  if (input) input.required = true;
}

/**
 * The drafts are looked up by the id of the administrator whose session ended, so the promise
 * about typed text is made only when that person has some.
 */
function SessionEnded({ adminId }: { adminId: string }) {
  return (
    <Banner>
      Your session has ended. Sign in again.
      {hasKeptDrafts(adminId) && " What you were typing is still in its form."}
    </Banner>
  );
}

export function LoginPage() {
  const dispatch = useAppDispatch();
  const isSignedIn = useAppSelector(selectIsAuthenticated);
  const [login, { isLoading }] = useLoginMutation();
  const [email, setEmail] = useState("");
  const [password, setPassword] = useState("");
  const message = useMessage();
  const endedFor = useAppSelector(({ auth }) => auth.endedFor);
  // This has to stay below every hook, since React needs the same hooks to run on each render. It
  // serves both a visitor who is already signed in and the moment after a login, and replace keeps
  // the login page out of the browser's history.
  if (isSignedIn) return <Navigate to="/dashboard" replace />;

  const signIn = () =>
    message.attempt("Login failed", async () => {
      // The unwrap call makes a refused login throw, so nothing is dispatched and message.attempt
      // can report the failure.
      dispatch(setCredentials(await login({ email, password }).unwrap()));
    });

  // Setting noValidate to false leaves the browser's own checks on, which is what gives the
  // required flag and the email type their effect. The notice about the ended session gives way
  // once there is a message from an attempt, so the two never show together.
  return (
    <main className="grid min-h-dvh place-items-center p-5">
      <div className="w-full max-w-sm rounded-xl border bg-surface p-7 shadow-card">
        <BrandMark className="size-10" />
        <h1 className="mt-4 text-xl font-bold tracking-tight">Quorvex Admin</h1>
        <p className="mt-0.5 mb-6 text-muted">Sign in to manage tax-year configuration.</p>
        <Form noValidate={false} onSubmit={signIn}>
          {endedFor && !message.line && <SessionEnded adminId={endedFor} />}
          <TextInput
            ref={checkedByBrowser}
            label="Email"
            type="email"
            autoComplete="username"
            // eslint-disable-next-line jsx-a11y/no-autofocus -- the page is only this form
            autoFocus
            value={email}
            onChange={setEmail}
          />
          <PasswordInput
            ref={checkedByBrowser}
            label="Password"
            autoComplete="current-password"
            value={password}
            onChange={setPassword}
          />
          {message.line}
          <Button type="submit" variant="primary" className="mt-1 w-full">
            {isLoading ? "Signing in…" : "Sign in"}
          </Button>
        </Form>
      </div>
    </main>
  );
}
