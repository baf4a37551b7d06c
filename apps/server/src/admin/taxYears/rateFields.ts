import type { RateBlock, RateBlockName } from "@quorvex/contracts/api/admin/taxYears";

interface Versions {
  rtiNamespaceVersion: number;
  fpsSchemaVersion: string;
}

/** The fields that the payroll reads, of a stored document or of a built-in year. */
export function ratesOf(
  year: Record<RateBlockName, object> & Versions,
): Record<RateBlockName, RateBlock> & Versions {
  return {
    constants: { ...year.constants },
    nic: { ...year.nic },
    taxBands: { ...year.taxBands },
    statutory: { ...year.statutory },
    studentLoan: { ...year.studentLoan },
    pensionLimits: { ...year.pensionLimits },
    rtiNamespaceVersion: year.rtiNamespaceVersion,
    fpsSchemaVersion: year.fpsSchemaVersion,
  };
}
