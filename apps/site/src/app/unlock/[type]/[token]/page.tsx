import { ShieldCheck } from "lucide-react";
import { notFound, redirect } from "next/navigation";
import { CardPage } from "../../../../components/CardPage.tsx";
import { UnlockForm } from "../../../../components/unlock/UnlockForm.tsx";
import { isLinkViewType, viewPathFor } from "../../../../lib/documentTypes.ts";
import { redirectToError, secureMetadata, viewAsVisitor } from "../../../../lib/openLink.ts";
import { getRequestTexts } from "../../../../lib/request.ts";
import { SUPPORT_EMAIL } from "../../../../lib/settings.ts";

export const generateMetadata = secureMetadata;

export default async function UnlockPage({
  params,
}: {
  params: Promise<{ type: string; token: string }>;
}) {
  const { type, token } = await params;
  if (!isLinkViewType(type)) notFound();
  const answer = await viewAsVisitor(type, token);
  if (answer.success) redirect(viewPathFor(type, token));
  if (answer.code !== "UNLOCK_REQUIRED") redirectToError(answer.code);

  const { factor = "code", methods = [], lockedUntil = null } = answer;
  const { locale, messages } = await getRequestTexts();
  const texts = messages.unlock;
  return (
    <CardPage
      locale={locale}
      brand={messages.brand}
      icon={ShieldCheck}
      title={texts.title}
      description={factor === "employee" ? texts.descriptionEmployee : texts.descriptionCompany}
    >
      <UnlockForm
        type={type}
        token={token}
        factor={factor}
        methods={methods}
        lockedUntil={lockedUntil}
        locale={locale}
        texts={texts}
      />
      <div className="mt-2 flex flex-col items-center gap-2 border-t pt-5 text-center text-sm text-balance text-muted">
        <p>{texts.privacyNote}</p>
        <a href={`mailto:${SUPPORT_EMAIL}`} className="link">
          {messages.getHelp}
        </a>
      </div>
    </CardPage>
  );
}
