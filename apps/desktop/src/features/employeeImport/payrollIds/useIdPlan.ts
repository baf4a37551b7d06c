import type { BulkCheck, NumberingSettings } from "@quorvex/contracts/payrollIds";
import { useMemo, useState } from "react";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import type { ImportRow } from "../core/importRows.ts";
import { texts } from "../texts.ts";
import { importJob, knownIds, planIds, withAutomaticIds } from "./idPlan.ts";

export type Origin = "new" | "existing" | "mixed";
export type MissingIds = "company" | "own" | "empty";

/** The server's limits for one request. */
const MOST_CHECKED = 5000;
const MOST_PREVIEWED = 2000;

async function checkAll(
  companyId: string,
  ids: string[],
  nicNumbers: string[] = [],
): Promise<BulkCheck[]> {
  const requests = Math.ceil(Math.max(ids.length, nicNumbers.length) / MOST_CHECKED);
  const answers = Array.from({ length: requests }, (_, request) => {
    const part = (values: string[]) =>
      values.slice(request * MOST_CHECKED, (request + 1) * MOST_CHECKED);
    return companiesAPI.checkPayrollIds(companyId, {
      ids: part(ids),
      nicNumbers: part(nicNumbers),
    });
  });
  return (await Promise.all(answers)).map(({ data }) => data);
}

/** The user's choices in the payroll-ID step, and the plan that follows from them and the server's checks. */
export function useIdPlan(companyId: string, rows: readonly ImportRow[]) {
  const t = useT(texts);
  const [round, setRound] = useState(0);
  const [origin, setOrigin] = useState<Origin | "">("");
  const [existingRows, setExistingRows] = useState<ReadonlySet<number>>(new Set());
  const [edits, setEdits] = useState<ReadonlyMap<number, string>>(new Map());
  const [missing, setMissing] = useState<MissingIds>("company");
  const [ownSettings, setOwnSettings] = useState<NumberingSettings>();
  const [saveOwn, setSaveOwn] = useState(false);

  const column = (name: "fileId" | "nicNumber") => rows.map((row) => row[name]).filter(Boolean);
  const editedIds = [...edits.values()].filter(Boolean);
  const fileCheck = useLoad(
    () => checkAll(companyId, column("fileId"), column("nicNumber")),
    [companyId, round],
  );
  const editCheck = useLoad(() => checkAll(companyId, editedIds), [companyId], { view: editedIds });
  const company = useLoad(
    async () => (await companiesAPI.getPayrollIdSettings(companyId)).data,
    [companyId],
  );

  const planned = useMemo(() => {
    const isExisting = (index: number) =>
      origin === "mixed" ? existingRows.has(index) : origin === "existing";
    const known = knownIds([...(fileCheck.data ?? []), ...(editCheck.data ?? [])]);
    return planIds(rows, { isExisting, edits, numbersMissing: missing !== "empty" }, known, t);
  }, [rows, origin, existingRows, edits, missing, fileCheck.data, editCheck.data, t]);

  const effective = company.data?.effective;
  const settings = missing === "own" ? (ownSettings ?? effective) : effective;
  const lacksPrefix = settings?.format === "custom" && !settings.prefix;
  const autoCount = planned.filter(({ auto }) => auto).length;
  const preview = useLoad(
    async () => {
      const extraIds = planned.map(({ id }) => id).filter(Boolean);
      const body = {
        settings: { ...settings },
        count: Math.min(autoCount, MOST_PREVIEWED),
        extraIds,
      };
      return (await companiesAPI.previewPayrollIds(companyId, body)).data.preview.next;
    },
    [companyId, round, settings, autoCount, editedIds],
    { enabled: autoCount > 0 && settings !== undefined && !lacksPrefix },
  );

  const loads = [fileCheck, editCheck, company, preview];
  const plan = useMemo(
    () => withAutomaticIds(planned, preview.data ?? []),
    [planned, preview.data],
  );
  const isChecking = loads.some(({ isFetching }) => isFetching);
  const issueCount = plan.filter(({ issues }) => issues.length > 0).length;
  const canSave = missing === "own" && company.data?.canEdit === true;

  return {
    plan,
    issueCount,
    isChecking,
    failure: loads.find(({ error }) => error)?.error,
    retry: () => loads.forEach((load) => load.error && load.reload()),
    canImport:
      origin !== "" &&
      !isChecking &&
      issueCount === 0 &&
      (autoCount === 0 || preview.data !== undefined),
    job: () => importJob(plan, settings, canSave && saveOwn),
    /** For new `rows`: forgets the answers about the old ones. */
    restart() {
      setRound(round + 1);
      setOrigin("");
      setExistingRows(new Set());
      setEdits(new Map());
    },
    origin,
    setOrigin,
    setExisting: (index: number, isExisting: boolean) =>
      setExistingRows((current) => {
        const next = new Set(current);
        if (isExisting) next.add(index);
        else next.delete(index);
        return next;
      }),
    edit: (index: number, id: string) => setEdits((current) => new Map(current).set(index, id)),
    numbering: {
      missing,
      setMissing,
      settings,
      setOwnSettings,
      prefixFromName: company.data?.preview.prefixFromName,
      canSave,
      saveOwn,
      setSaveOwn,
    },
  };
}

export type IdPlan = ReturnType<typeof useIdPlan>;
