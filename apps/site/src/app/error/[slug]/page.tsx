import type { Metadata } from "next";
import { notFound } from "next/navigation";
import { ErrorCard } from "../../../components/ErrorCard.tsx";
import { isErrorSlug } from "../../../lib/errors.ts";
import { getRequestLocale, getRequestTexts } from "../../../lib/request.ts";

interface Props {
  params: Promise<{ slug: string }>;
}

export async function generateMetadata({ params }: Props): Promise<Metadata> {
  const [{ slug }, { messages }] = await Promise.all([params, getRequestTexts()]);
  return isErrorSlug(slug) ? { title: messages.errors[slug].title } : {};
}

export default async function ErrorPage({ params }: Props) {
  const { slug } = await params;
  if (!isErrorSlug(slug)) notFound();
  return <ErrorCard slug={slug} locale={await getRequestLocale()} />;
}
