/*
 * Explains in the visitor's language how to have an account deleted, in the app or by email, with
 * a section about the data. The page is text only and deletes nothing itself.
 */
import { Trash } from "lucide-react";
import type { Metadata } from "next";
import { CardPage } from "../../../components/CardPage.tsx";
import { Section, WithSupportLink } from "../../../components/phone/Section.tsx";
import { NO_ROBOTS } from "../../../lib/metadata.ts";
import { getRequestTexts } from "../../../lib/request.ts";

/**
 * A function and not a constant, because the title depends on the request. It is the same text as
 * the card's heading.
 */
export async function generateMetadata(): Promise<Metadata> {
  const { messages } = await getRequestTexts();
  return { title: messages.mobileApp.deleteAccount.title, robots: NO_ROBOTS };
}

export default async function MobileDeleteAccountPage() {
  const { locale, messages } = await getRequestTexts();
  const texts = messages.mobileApp.deleteAccount;
  return (
    <CardPage
      locale={locale}
      brand={messages.brand}
      icon={Trash}
      tone="danger"
      title={texts.title}
      description={texts.intro}
      isWide
    >
      <Section title={texts.inAppTitle}>{texts.inAppText}</Section>
      <Section title={texts.emailTitle}>
        <WithSupportLink text={texts.emailText} />
      </Section>
      <Section title={texts.dataTitle} isFramed={false}>
        {texts.dataText}
      </Section>
    </CardPage>
  );
}
