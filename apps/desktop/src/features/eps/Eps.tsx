import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Form } from "@quorvex/ui/Form";
import { Page } from "@quorvex/ui/Page";
import { Tabs } from "@quorvex/ui/Tabs";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { useParams } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { CompanyYearHeader } from "../payroll/CompanyYearHeader.tsx";
import { EpsFields } from "./EpsFields.tsx";
import { EpsList } from "./EpsList.tsx";
import { EpsPreviewCard } from "./EpsPreviewCard.tsx";
import { defaultMonth, EMPTY_FORM, epsRequestOf } from "./epsRequest.ts";
import { EpsSettingsForm } from "./EpsSettingsForm.tsx";
import { epsErrorText } from "./epsTexts.ts";
import { texts } from "./texts.ts";
import { useEps } from "./useEps.ts";

const periodOf = (year: number) => ({ year, month: defaultMonth(year, ukToday()) });

export default function Eps() {
  const t = useT(texts);
  const { companyId = "" } = useParams();
  const [{ year, month }, setPeriod] = useState(() => periodOf(taxYearOf(ukToday()).startYear));
  const [tab, setTab] = useState<"summaries" | "settings">("summaries");
  const form = useForm(EMPTY_FORM, ({ schemeCeased, dateCeased }) => ({
    dateCeased: schemeCeased && !dateCeased && t("eps.form.dateCeasedRequired"),
  }));
  const controller = useEps(companyId, epsRequestOf(form.values, year, month));
  const { settings } = controller;

  async function create() {
    if (await controller.create()) form.reset(EMPTY_FORM);
  }

  return (
    <Page>
      <CompanyYearHeader
        title={t("eps.title")}
        companyId={companyId}
        year={year}
        onYearChange={(chosen) => setPeriod(periodOf(chosen))}
      />
      <DataView
        data={settings.data}
        error={epsErrorText(settings.error, t)}
        onRetry={settings.reload}
      >
        {(view) => (
          <Tabs
            label={t("eps.title")}
            value={tab}
            onChange={setTab}
            tabs={[
              { value: "summaries", label: t("eps.summaries") },
              { value: "settings", label: t("eps.settings.title") },
            ]}
          >
            {/* Both tabs stay mounted, so that unsaved settings survive a look at the preview. */}
            <div hidden={tab !== "summaries"} className="flex flex-col gap-5">
              <EpsList controller={controller} />
              <Form onSubmit={form.submit(create)}>
                <div className="grid items-start gap-5 @4xl:grid-cols-[3fr_2fr]">
                  <Card title={t("eps.form.title")} description={t("eps.form.description")}>
                    <EpsFields
                      form={form}
                      year={year}
                      month={month}
                      onMonthChange={(chosen) => setPeriod({ year, month: chosen })}
                      settings={view}
                    />
                  </Card>
                  <EpsPreviewCard controller={controller} />
                </div>
              </Form>
            </div>
            <div hidden={tab !== "settings"}>
              <EpsSettingsForm saved={view.rtiSettings} year={year} controller={controller} />
            </div>
          </Tabs>
        )}
      </DataView>
    </Page>
  );
}
