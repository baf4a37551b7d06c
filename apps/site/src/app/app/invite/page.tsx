import { Smartphone } from "lucide-react";
import type { Metadata } from "next";
import { CardPage } from "../../../components/CardPage.tsx";
import { HandOff } from "../../../components/phone/HandOff.tsx";
import { TOKEN_PAGE } from "../../../lib/metadata.ts";
import { getRequestTexts } from "../../../lib/request.ts";

export async function generateMetadata(): Promise<Metadata> {
  const { messages } = await getRequestTexts();
  return { title: messages.mobileApp.invite.title, ...TOKEN_PAGE };
}

export default async function MobileInvitePage() {
  const { locale, messages } = await getRequestTexts();
  const texts = messages.mobileApp.invite;
  return (
    <CardPage
      locale={locale}
      brand={messages.brand}
      icon={Smartphone}
      title={texts.title}
      description={texts.description}
    >
      <p className="-mt-3 text-center text-sm text-balance text-muted">{texts.hint}</p>
      <HandOff texts={messages.mobileApp} />
    </CardPage>
  );
}
