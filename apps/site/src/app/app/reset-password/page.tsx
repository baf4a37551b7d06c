import { KeyRound } from "lucide-react";
import type { Metadata } from "next";
import { CardPage } from "../../../components/CardPage.tsx";
import { HandOff } from "../../../components/phone/HandOff.tsx";
import { TOKEN_PAGE } from "../../../lib/metadata.ts";
import { getRequestTexts } from "../../../lib/request.ts";

export async function generateMetadata(): Promise<Metadata> {
  const { messages } = await getRequestTexts();
  return { title: messages.mobileApp.reset.title, ...TOKEN_PAGE };
}

export default async function MobileResetPasswordPage() {
  const { locale, messages } = await getRequestTexts();
  const texts = messages.mobileApp.reset;
  return (
    <CardPage
      locale={locale}
      brand={messages.brand}
      icon={KeyRound}
      title={texts.title}
      description={texts.description}
      note={texts.emailWarning}
    >
      <HandOff texts={messages.mobileApp} />
    </CardPage>
  );
}
