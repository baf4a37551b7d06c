import { LifeBuoy } from "lucide-react";
import type { Metadata } from "next";
import { CardPage } from "../../components/CardPage.tsx";
import { Section, WithSupportLink } from "../../components/phone/Section.tsx";
import { NO_ROBOTS } from "../../lib/metadata.ts";
import { getRequestTexts } from "../../lib/request.ts";
import { BRAND_URL } from "../../lib/settings.ts";

const BRAND_BASE = BRAND_URL.replace(/\/+$/u, "");
const QUESTIONS = ["signIn", "lock", "invite", "delete"] as const;

export async function generateMetadata(): Promise<Metadata> {
  const { messages } = await getRequestTexts();
  return { title: messages.mobileApp.support.title, robots: NO_ROBOTS };
}

export default async function MobileSupportPage() {
  const { locale, messages } = await getRequestTexts();
  const texts = messages.mobileApp.support;
  return (
    <CardPage
      locale={locale}
      brand={messages.brand}
      icon={LifeBuoy}
      title={texts.title}
      description={texts.intro}
      isWide
    >
      <Section title={texts.contactTitle}>
        <WithSupportLink text={texts.contactText} />
      </Section>
      <h2 className="mt-2 text-lg font-semibold">{texts.faqTitle}</h2>
      {QUESTIONS.map((key) => (
        <Section key={key} title={texts.faq[key].q} heading="h3">
          {texts.faq[key].a}
        </Section>
      ))}
      <Section title={texts.legalTitle} isFramed={false}>
        <div className="flex flex-wrap gap-x-5 gap-y-2">
          <a href={`${BRAND_BASE}/privacy`} className="link">
            {texts.privacy}
          </a>
          <a href={`${BRAND_BASE}/terms`} className="link">
            {texts.terms}
          </a>
          <a href="/app/delete-account" className="link">
            {messages.mobileApp.deleteAccount.title}
          </a>
        </div>
      </Section>
    </CardPage>
  );
}
