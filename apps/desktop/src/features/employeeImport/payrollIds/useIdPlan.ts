import type { ImportRowPreview } from "@quorvex/contracts/api/employees";
import type { BulkCheck, NumberingSettings } from "@quorvex/contracts/payrollIds";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { useMemo, useState } from "react";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { paidOtherwise } from "../core/agreeingPay.ts";
import type { FieldKey } from "../core/fields.ts";
import { buildImportRows, type ImportRow } from "../core/importRows.ts";
import type { Corrections, MatchedTable } from "../core/matchedTable.ts";
import { assumedIn, readingsOf } from "../core/readings.ts";
import { refusedRowsToCsv } from "../core/refusedRows.ts";
import type { FailedRow, PreparedRow } from "../core/runBulkImport.ts";
import { textsOutside } from "../core/textsOutside.ts";
import { toldOrigin } from "../core/toldOrigin.ts";
import {
  countedColumn,
  fewHave,
  otherHeadings,
  severalCompanies,
  unusedPay,
} from "../core/unreadCells.ts";
import { texts } from "../texts.ts";
import {
  type ChosenAnswers,
  type FileQuestion,
  questionsAbout,
  shownAnswer,
  withAnswers,
} from "./fileQuestions.ts";
import {
  hasNobodyNew,
  importJob,
  knownIds,
  planIds,
  rowsToPreview,
  withAutomaticIds,
  withKnownPeople,
} from "./idPlan.ts";
import { shownText } from "./shownText.ts";
import { withPreview } from "./withPreview.ts";

export type Origin = "new" | "existing" | "mixed";
export type MissingIds = "company" | "own" | "empty";

/** What the user said of a file, and typed in place of its cells. */
interface Choices {
  answers: ChosenAnswers;
  corrections: Corrections;
  origin?: Origin;
  existingRows?: ReadonlySet<number>;
  included: ReadonlyMap<number, boolean>;
  usualFrequency?: PayFrequency;
  /** Goes up with each change. The server then checks the rows again. */
  version: number;
}

const NO_CHOICES: Choices = {
  answers: new Map(),
  corrections: new Map(),
  included: new Map(),
  version: 0,
};

/** The server's limits for one request. */
const MOST_CHECKED = 5000;
const MOST_NUMBERED = 2000;

const NO_PREVIEWS: ReadonlyMap<number, ImportRowPreview> = new Map();
const NOBODY: ReadonlySet<number> = new Set();
const NO_TABLE: MatchedTable = { headers: [], rows: [], matches: {} };

function inParts<Item>(items: readonly Item[]): Item[][] {
  const parts = Math.ceil(items.length / MOST_CHECKED);
  return Array.from({ length: parts }, (_, part) =>
    items.slice(part * MOST_CHECKED, (part + 1) * MOST_CHECKED),
  );
}

function checkAll(companyId: string, ids: string[], nicNumbers: string[]): Promise<BulkCheck[]> {
  const requests = [
    ...inParts(ids).map((part) => ({ ids: part, nicNumbers: [], isMoving: true })),
    ...inParts(nicNumbers).map((part) => ({ ids: [], nicNumbers: part })),
  ];
  return Promise.all(
    requests.map(async (body) => (await companiesAPI.checkPayrollIds(companyId, body)).data),
  );
}

async function previewAll(
  companyId: string,
  rows: readonly PreparedRow[],
  missingSettings: NumberingSettings | undefined,
) {
  const answers = await Promise.all(
    inParts(rows).map((part) =>
      employeesAPI.previewImport({ companyId, rows: part, missingSettings }),
    ),
  );
  return new Map(answers.flatMap(({ data }) => data.results.map((row) => [Number(row.key), row])));
}

/** The user's choices and corrections, and the plan that follows from them and the server's checks. */
export function useIdPlan(companyId: string) {
  const t = useT(texts);
  const [round, setRound] = useState(0);
  const [matched, setTable] = useState(NO_TABLE);
  const [choices, setChoices] = useState(NO_CHOICES);
  const [missing, setMissing] = useState<MissingIds>("company");
  const [ownSettings, setOwnSettings] = useState<NumberingSettings>();
  const [saveOwn, setSaveOwn] = useState(false);

  const { answers, corrections, included } = choices;
  const choose = (change: (current: Choices) => Partial<Choices>) =>
    setChoices((current) => ({ ...current, ...change(current), version: current.version + 1 }));

  const told = useMemo(() => toldOrigin(matched, ukToday()), [matched]);
  const origin: Origin | "" = choices.origin ?? told?.origin ?? "";
  const existingRows = choices.existingRows ?? told?.moving ?? NOBODY;
  const questions = useMemo(() => questionsAbout(matched, t), [matched, t]);
  const table = useMemo(
    () => withAnswers(matched, questions, answers),
    [matched, questions, answers],
  );
  const source = useMemo(
    () => ({ ...table, companyId, corrections, idColumn: table.matches.payrollId }),
    [table, companyId, corrections],
  );
  const fileRows = useMemo(() => buildImportRows(source), [source]);
  const inFile = (name: "fileId" | "nicNumber") => fileRows.map((row) => row[name]).filter(Boolean);
  const fileCheck = useLoad(async () => {
    const checks = await checkAll(companyId, inFile("fileId"), inFile("nicNumber"));
    // Also if the file has neither, the answer tells the company's pay frequency.
    if (checks.length > 0) return checks;
    return [(await companiesAPI.checkPayrollIds(companyId, { ids: [], nicNumbers: [] })).data];
  }, [companyId, round]);
  const usualFrequency = choices.usualFrequency ?? fileCheck.data?.[0]?.payFrequency;
  const rows = useMemo(() => {
    const isComplete = fileRows.every(({ payload }) => payload.payrollType);
    return isComplete || !usualFrequency
      ? fileRows
      : buildImportRows({ ...source, usualFrequency });
  }, [fileRows, source, usualFrequency]);
  const asked = questions.filter(({ isNeeded }) => isNeeded?.(rows) ?? true);
  const answerTo = (question: FileQuestion) => shownAnswer(question, answers);
  const corrected = (key: FieldKey) =>
    [...corrections.values()].flatMap((fields) => fields[key]?.trim() || []);
  const typed = [corrected("payrollId"), corrected("nicNumber")] as const;
  const typedCheck = useLoad(() => checkAll(companyId, ...typed), [companyId], { view: typed });
  const company = useLoad(
    async () => (await companiesAPI.getPayrollIdSettings(companyId)).data,
    [companyId],
  );

  const planned = useMemo(() => {
    const isExisting = (index: number) =>
      origin === "mixed" ? existingRows.has(index) : origin === "existing";
    const ids = knownIds([...(fileCheck.data ?? []), ...(typedCheck.data ?? [])]);
    const numbersMissing = missing !== "empty";
    return planIds(rows, { isExisting, numbersMissing, included, today: ukToday() }, ids, t);
  }, [rows, origin, existingRows, included, missing, fileCheck.data, typedCheck.data, t]);

  const isNobodyNew = useMemo(() => hasNobodyNew(planned, { included }), [planned, included]);
  const isAnswered = asked.every(answerTo) && (isNobodyNew || origin !== "");
  const effective = company.data?.effective;
  const settings = missing === "own" ? (ownSettings ?? effective) : effective;
  const needsNumbers = planned.some(({ auto }) => auto);
  const lacksPrefix = needsNumbers && settings?.format === "custom" && !settings.prefix;
  const preview = useLoad(
    () => previewAll(companyId, rowsToPreview(planned), needsNumbers ? settings : undefined),
    [companyId, round],
    {
      enabled: isAnswered && fileCheck.data !== undefined && !lacksPrefix,
      view: [choices.version, missing, settings],
    },
  );
  const previews = preview.data ?? NO_PREVIEWS;
  const known = useMemo(
    () => withKnownPeople(planned, previews, { included }),
    [planned, previews, included],
  );

  const autoCount = known.filter(({ auto }) => auto).length;
  const numbers = useLoad(
    async () => {
      const extraIds = known.map(({ fileId }) => fileId).filter(Boolean);
      const body = {
        settings: { ...settings },
        count: Math.min(autoCount, MOST_NUMBERED),
        extraIds,
      };
      return (await companiesAPI.previewPayrollIds(companyId, body)).data.preview.next;
    },
    [companyId, round, settings, autoCount, typed],
    { enabled: autoCount > 0 && settings !== undefined && !lacksPrefix },
  );

  const loads = [fileCheck, typedCheck, company, numbers, preview];
  const plan = useMemo(
    () => withPreview(withAutomaticIds(known, numbers.data ?? []), previews, corrections, t),
    [known, numbers.data, previews, corrections, t],
  );
  const changes = useMemo(() => {
    const people = plan.filter(({ leftOut, hasMovedCells }) => !leftOut && !hasMovedCells);
    return {
      readings: readingsOf({ ...table, corrections }, people),
      assumed: assumedIn(people, corrections),
      // Of all rows, as `buildImportRows` names who is paid otherwise.
      unusedPay: unusedPay(table).filter(
        (header) =>
          people.length > 0 && !paidOtherwise(table, rows, header) && !fewHave(table, header),
      ),
      companies: severalCompanies(table),
      headings: otherHeadings(table),
      outside: textsOutside(table),
      withoutDays: people.filter(({ lacksDays }) => lacksDays),
    };
  }, [table, corrections, rows, plan]);
  const lacksIds = plan.some(({ existing, leftOut, fileId }) => existing && !leftOut && !fileId);
  const canSave = missing === "own" && company.data?.canEdit === true;

  return {
    plan,
    isChecking: loads.some(({ isFetching }) => isFetching),
    failure: loads.find(({ error }) => error)?.error,
    retry: () => loads.forEach((load) => load.error && load.reload()),
    /** The first check tells which questions there are. */
    isStarting: fileCheck.status === "loading",
    /** The questions about the whole file are answered. */
    isAnswered,
    /** Everything is chosen that the checks need. */
    isReady: isAnswered && !lacksPrefix,
    /** Those about the whole file that only the user can answer. */
    questions: asked,
    answerTo,
    answer: ({ id }: FileQuestion, value: string) =>
      choose((current) => ({ answers: new Map(current.answers).set(id, value) })),
    /** What the import changes or adds on the way. */
    changes,
    job: () => importJob(plan, settings, canSave && saveOwn, t),
    /** Starts with new columns, and for a new file forgets the answers about the old one. */
    begin(next: MatchedTable) {
      setTable(next);
      setRound(round + 1);
      if (next.rows !== matched.rows) setChoices(NO_CHOICES);
    },
    refusedFile: (failed: readonly FailedRow[]) =>
      refusedRowsToCsv(
        { table, rows: new Map(rows.map((row) => [row.index, row])), corrections, failed },
        t,
      ),
    origin,
    setOrigin: (chosen: Origin) => choose(() => ({ origin: chosen })),
    /** False if nothing depends on the answer, or only one is possible. */
    asksOrigin: !isNobodyNew && told?.origin !== "new",
    /** Also counts those whom the server knows by name and birthday. */
    isNobodyNew: hasNobodyNew(plan, { included }),
    /** A column that may have the payroll IDs of people who are moving. */
    countedColumn: lacksIds && !matched.matches.payrollId ? countedColumn(matched) : undefined,
    /** Of whoever has none in the file: that of everybody here, unless the user chose another. */
    usualFrequency: plan.find((row) => !row.leftOut && row.usualFrequency)?.usualFrequency,
    setUsualFrequency: (chosen: PayFrequency) => choose(() => ({ usualFrequency: chosen })),
    /** Why `origin` is already answered. */
    paidColumns: (!choices.origin && told?.paidColumns) || [],
    setExisting: (index: number, isExisting: boolean) =>
      choose((current) => {
        const next = new Set(current.existingRows ?? existingRows);
        if (isExisting) next.add(index);
        else next.delete(index);
        return { existingRows: next };
      }),
    /** Everybody else is moving from other software. */
    setNew: (indexes: readonly number[]) => {
      const others = rows.map(({ index }) => index).filter((index) => !indexes.includes(index));
      choose(() => ({ existingRows: new Set(others), origin: "mixed" }));
    },
    include: (index: number, isIncluded: boolean) =>
      choose((current) => ({ included: new Map(current.included).set(index, isIncluded) })),
    /** What the file says, or what the user typed instead. Without `withTyped`, only the file counts. */
    textAt: (row: ImportRow, key: FieldKey, withTyped = true) =>
      shownText(withTyped ? source : table, row, key),
    isCorrected: ({ index }: ImportRow, key: FieldKey) =>
      corrections.get(index)?.[key] !== undefined,
    /** Enters the same value in one row or several. */
    correct: (indexes: readonly number[], key: FieldKey, text: string) =>
      choose((current) => {
        const next = new Map(current.corrections);
        for (const index of indexes) next.set(index, { ...next.get(index), [key]: text });
        return { corrections: next };
      }),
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
