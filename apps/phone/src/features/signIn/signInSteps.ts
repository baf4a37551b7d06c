import type { SignInStep } from "@quorvex/contracts/api/mobile/auth";
import { router } from "expo-router";
import { login } from "../../api/auth";
import { PATHS } from "../../lib/paths";
import { routeAfterAuth } from "../../session/nav";

interface Credentials {
  email: string;
  password: string;
}

/** Only a new sign-in mails a new code. The password stays here while the code screen is open, never in a route. */
let waiting: Credentials | null = null;

export function askForDeviceCode(challengeId: string, credentials: Credentials): void {
  waiting = credentials;
  router.push({ pathname: PATHS.deviceCode, params: { challengeId, email: credentials.email } });
}

export function forgetCredentials(): void {
  waiting = null;
}

/** Resolves null if the password is no longer in memory. */
export const signInAgain = async (): Promise<SignInStep | null> =>
  waiting && login(waiting.email, waiting.password);

/** Goes on after the device is trusted: to the authenticator code, or into the app. */
export async function followStep(step: SignInStep): Promise<void> {
  if (step.step === "totp")
    router.push({ pathname: PATHS.totp, params: { challengeId: step.challengeId } });
  if (step.step === "done") await routeAfterAuth();
}
