import { MailCheck } from "lucide-react";
import type { Metadata } from "next";
import { AccountPage } from "../../components/account/AccountPage.tsx";
import { VerifyEmailForm } from "../../components/account/VerifyEmailForm.tsx";
import { TOKEN_PAGE } from "../../lib/metadata.ts";

export const metadata: Metadata = { title: "Confirm your email address", ...TOKEN_PAGE };

export default function VerifyEmailPage() {
  return (
    <AccountPage icon={MailCheck} title="Confirm your email address">
      <VerifyEmailForm />
    </AccountPage>
  );
}
