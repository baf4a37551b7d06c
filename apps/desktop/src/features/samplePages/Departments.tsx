/*
 * Shows a departments page made of fixed sample data: the labels are translated, while the
 * manager, date and budget are written straight into the code. SamplePage does the layout and
 * repeats this one department on each card.
 */
import { useT } from "../../shared/i18n/language.tsx";
import { CIRCLE, SamplePage } from "./SamplePage.tsx";
import { texts } from "./texts.ts";

export default function Departments() {
  const t = useT(texts);
  const facts = [
    { label: t("departmentsPage.manager"), value: "Alex Morgan" },
    { label: t("departmentsPage.founded"), value: "01.01.2024" },
    { label: t("departmentsPage.budget"), value: "£1,250,000" },
  ];
  return (
    <SamplePage
      title={t("departmentsPage.title")}
      addLabel={t("departmentsPage.addNew")}
      badge={<span className={CIRCLE}>IT</span>}
      name={t("departmentsPage.sampleName")}
      subtitle={t("departmentsPage.sampleEmployees")}
      facts={facts}
    />
  );
}
