import { KeyRound } from "lucide-react";
import type { Metadata } from "next";
import { AccountPage } from "../../components/account/AccountPage.tsx";
import { ResetPasswordForm } from "../../components/account/ResetPasswordForm.tsx";
import { TOKEN_PAGE } from "../../lib/metadata.ts";

export const metadata: Metadata = { title: "Reset your password", ...TOKEN_PAGE };

export default function ResetPasswordPage() {
  return (
    <AccountPage icon={KeyRound} title="Choose a new password">
      <ResetPasswordForm />
    </AccountPage>
  );
}
