/*
 * Fills a page with a translated notice under a construction icon, for a page that has no content
 * yet.
 */
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page } from "@quorvex/ui/Page";
import { Construction } from "lucide-react";
import { useT } from "../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

export default function PageToCome() {
  const t = useT(texts);
  return (
    <Page fill>
      <EmptyState icon={Construction} title={t("toCome.title")} description={t("toCome.text")} />
    </Page>
  );
}
