/*
 * Shows a projects page made of fixed sample data, laid out by SamplePage. Besides the plain facts
 * it hands over a team row as children, which SamplePage puts below the facts of each card. The
 * numbered circles and the "+2" are literals, not counted from any list.
 */
import { Badge } from "@quorvex/ui/Badge";
import { useT } from "../../shared/i18n/language.tsx";
import { CIRCLE, SamplePage } from "./SamplePage.tsx";
import { texts } from "./texts.ts";

export default function Projects() {
  const t = useT(texts);
  // A fact's value may be any node, so the status can be a coloured Badge beside the plain date
  // strings.
  const facts = [
    { label: t("projectsPage.start"), value: "01.01.2024" },
    { label: t("projectsPage.end"), value: "01.06.2024" },
    {
      label: t("projectsPage.status"),
      value: <Badge tone="success">{t("projectsPage.inProgress")}</Badge>,
    },
  ];
  return (
    <SamplePage
      title={t("projectsPage.title")}
      addLabel={t("projectsPage.addNew")}
      name={t("projectsPage.sampleName")}
      subtitle={t("projectsPage.sampleDepartment")}
      facts={facts}
    >
      <div className="flex items-center justify-between">
        <h3 className="text-sm text-muted">{t("projectsPage.team")}</h3>
        <div className="flex -space-x-1.5">
          {[1, 2, 3, 4].map((number) => (
            <span key={number} className={CIRCLE}>
              {number}
            </span>
          ))}
          <button type="button" className={CIRCLE}>
            +2
          </button>
        </div>
      </div>
    </SamplePage>
  );
}
