import { ArrowRight, FileLock } from "lucide-react";
import type { Metadata } from "next";
import { Brand } from "../components/Brand.tsx";
import { BAR_BUTTONS } from "../components/styles.ts";
import { getRequestTexts } from "../lib/request.ts";
import { BRAND_URL } from "../lib/settings.ts";

export async function generateMetadata(): Promise<Metadata> {
  const { messages } = await getRequestTexts();
  return {
    title: { absolute: messages.landingMetaTitle },
    description: messages.landingDescription,
  };
}

export default async function HomePage() {
  const { locale, messages } = await getRequestTexts();
  return (
    <div lang={locale} className="flex min-h-dvh flex-col">
      <header className="border-b bg-surface">
        <div className="mx-auto flex h-16 max-w-225 items-center px-4">
          <Brand name={messages.brand} logoAlt={messages.brand} />
        </div>
      </header>
      <main className="mx-auto flex max-w-xl flex-1 flex-col items-center justify-center gap-5 px-6 pt-12 pb-28 text-center">
        <span className="grid size-16 place-items-center rounded-full bg-accent-soft text-accent-ink">
          <FileLock className="size-7" />
        </span>
        <h1 className="text-3xl font-semibold tracking-tight text-balance sm:text-4xl">
          {messages.landingTitle}
        </h1>
        <p className="text-lg leading-relaxed text-pretty text-muted">
          {messages.landingDescription}
        </p>
        <p className="text-muted">{messages.landingHint}</p>
        <a href={BRAND_URL} className={BAR_BUTTONS.secondary}>
          {messages.backToHome}
          <ArrowRight />
        </a>
      </main>
    </div>
  );
}
