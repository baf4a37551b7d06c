import { Card } from "@quorvex/ui/Card";
import { Combobox } from "@quorvex/ui/Combobox";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { ArrowRight } from "lucide-react";
import { useState } from "react";
import { Link } from "react-router";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { moduleText } from "../modules/moduleText.ts";
import { texts as moduleTexts } from "../modules/texts.ts";
import { useMyModules } from "../modules/useMyModules.ts";
import {
  type CompanyChoice,
  type GoToKey,
  type GoToPlan,
  needsCompany,
  pickCompanyId,
  planGoTo,
  targetOf,
} from "./goTo.ts";
import { useLibrary } from "./library.ts";
import { texts } from "./texts.ts";

const ACTIVE_COMPANIES = { page: 1, limit: 1_000, status: "active" } as const;

async function readPlan(key: GoToKey, companyId: string | undefined): Promise<GoToPlan> {
  if (!needsCompany(key)) return planGoTo(key);
  if (companyId) {
    const [company, employees] = await Promise.all([
      companiesAPI.getById(companyId),
      key === "employee" ? employeesAPI.getByCompany(companyId) : undefined,
    ]);
    const { companyName } = company.data;
    return planGoTo(key, { companyId, companyName, employees: employees?.data });
  }
  const { data: companies } = await companiesAPI.getAll(ACTIVE_COMPANIES);
  const onlyCompany = pickCompanyId(companies);
  if (onlyCompany) return readPlan(key, onlyCompany);
  return { ...planGoTo(key), ...(companies.length > 1 && { companies }) };
}

/** Leads to the screen that a topic is about, with a real company or employee where it needs one. */
export function GoToScreen({ goTo }: { goTo: GoToKey }) {
  const t = useT(texts);
  const { uiLabel } = useLibrary();
  const recentCompanyId = useAppSelector((state) => state.employees.visitedCompanyId);
  const [choice, setChoice] = useState<{ id: string; companies: CompanyChoice[] }>();
  const companyId = choice?.id ?? recentCompanyId;
  const load = useLoad(() => readPlan(goTo, companyId), [goTo, companyId]);
  const { entries } = useMyModules();
  const off = entries?.find(
    ({ module, isActive }) => module.key === targetOf(goTo).module && !isActive,
  );

  const planned: GoToPlan | undefined = load.error
    ? { ...planGoTo(goTo), note: "readFailed" }
    : load.data;
  const plan = off ? planGoTo("modules") : planned;
  const note = off
    ? t("guide.goTo.notes.moduleOff", {
        module: moduleText(off.module, moduleTexts[t.language]).name,
      })
    : plan?.note && t(`guide.goTo.notes.${plan.note}`);
  const companies = plan?.companies ?? choice?.companies;

  return (
    <Card title={t("guide.goTo.title")}>
      {companies && (
        <Combobox
          label={t("guide.goTo.company")}
          options={companies.map(({ _id, companyName = "" }) => ({
            value: _id,
            label: companyName,
          }))}
          value={choice?.id ?? ""}
          onChange={(id) => setChoice(id ? { id, companies } : undefined)}
        />
      )}
      {plan ? (
        <>
          {(plan.name || note) && (
            <div className="text-sm">
              {plan.name && <p className="font-semibold">{plan.name}</p>}
              {note && <p className="text-muted">{note}</p>}
            </div>
          )}
          <Link to={plan.path} className={buttonClass("primary")}>
            {t("guide.goTo.open", { screen: uiLabel(plan.screen)?.[t.language] ?? "" })}
            <ArrowRight />
          </Link>
        </>
      ) : (
        <div aria-busy>
          <Skeleton className="h-9" />
        </div>
      )}
    </Card>
  );
}
