import { holidayApi, type HolidaySettings } from "@quorvex/contracts/api/holiday";
import {
  type ApplyInput,
  timesheetImportsApi,
  type UploadFields,
} from "@quorvex/contracts/api/timesheetImports";
import type { HoursWait } from "@quorvex/contracts/company";
import { call, LONG_CALL } from "../client.ts";
import { operation, service, withField } from "../service.ts";

const APPLY_TIMEOUT_MS = 120_000;
const APPLY_DEFAULTS = {
  useFileRates: false,
  saveRates: false,
  nmwOverrides: [],
  useHolidayRates: false,
};

export interface TimesheetUpload extends Omit<UploadFields, "arrears"> {
  file: File;
  /** 1 if the hours are paid one period in arrears. */
  arrears?: number;
}

const { mobileHours, ...imports } = service(timesheetImportsApi);

export const timesheetImportsAPI = {
  ...imports,
  // Reading a large file can take minutes.
  map: operation(timesheetImportsApi.map, LONG_CALL),
  upload(
    companyId: string,
    { file, payDate, freq, isFreqGuessed, arrears, sheet }: TimesheetUpload,
  ) {
    const body = {
      payDate,
      freq,
      isFreqGuessed,
      arrears: arrears === 1 ? "1" : "0",
      sheet: sheet || undefined,
      file,
    } as const;
    return call(timesheetImportsApi.upload, { params: { companyId }, body, ...LONG_CALL });
  },
  apply: (companyId: string, importId: string, options: ApplyInput = {}) =>
    imports.apply(
      companyId,
      importId,
      { ...APPLY_DEFAULTS, ...options },
      { timeoutMs: APPLY_TIMEOUT_MS },
    ),
  discoverMobile: (companyId: string, payDate: string, hoursWait?: HoursWait) =>
    mobileHours(companyId, {
      payDate,
      ...(hoursWait && { hoursWait: JSON.stringify(hoursWait) }),
    }),
  renameMapping: withField(timesheetImportsApi.renameMapping, "name"),
};

const { getSettings, putSettings, ...holiday } = service(holidayApi);

export const holidayAPI = {
  ...holiday,
  settings: getSettings,
  saveSettings: (companyId: string, yearStart: HolidaySettings["yearStart"]) =>
    putSettings(companyId, { yearStart }),
};
