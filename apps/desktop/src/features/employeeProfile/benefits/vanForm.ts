import { toYmd } from "@quorvex/rules/calendar/days";
import type { T } from "../texts.ts";
import type { CompanyVan } from "@quorvex/contracts/employee";
import { vanRecordErrors } from "@quorvex/rules/benefits/vanErrors";

export type VanForm = ReturnType<typeof vanFormOf>;

export const MOST_VANS = 20;

export function vanFormOf(van: CompanyVan = {}) {
  return {
    status: van.status ?? true,
    vanID: van.vanID ?? "",
    zeroEmission: van.zeroEmission ?? false,
    availFrom: toYmd(van.availFrom) ?? "",
    availTo: toYmd(van.availTo) ?? "",
    privateUseContribution: (van.privateUseContribution ?? 0) as number | null,
    fuelProvided: toYmd(van.fuelProvided) ?? "",
    fuelWithdrawn: toYmd(van.fuelWithdrawn) ?? "",
  };
}

export const vanRowOf = (van: CompanyVan, key: number) => ({ ...vanFormOf(van), key });

export const VAN_ROWS = {
  blank: vanRowOf({}, 0),
  nameOf: ({ vanID, availFrom }: VanForm) => vanID.trim() || availFrom,
};

export function vanName({ vanID }: Pick<CompanyVan, "vanID">, index: number): string {
  return vanID?.trim() || `#${index + 1}`;
}

/** The first problem of the list, with the van's name; "" if there is none. */
export function vansError(vans: readonly VanForm[], t: T): string {
  const lines = vans.flatMap((van, index) => {
    const problem = vanRecordErrors(van);
    if (!problem) return [];
    return `${vanName(van, index)}: ${t(`vanBenefits.errors.${van.availFrom ? problem.code : "fromRequired"}`)}`;
  });
  return lines[0] ?? "";
}
