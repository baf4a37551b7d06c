import { Companies } from "../../../records/workforce/companies.ts";

/**
 * Desktops of earlier releases changed one of the two copies of the setting. Never the other way round: that would
 * change what is due in the middle of a quarter.
 */
export async function alignPaymentFrequency(): Promise<void> {
  for (const frequency of ["monthly", "quarterly"] as const) {
    await Companies.updateMany(
      {
        "rtiSettings.hmrcPaymentFrequency": frequency,
        "rtiSettings.payePaymentFrequency": { $ne: frequency },
      },
      { $set: { "rtiSettings.payePaymentFrequency": frequency } },
      { timestamps: false },
    );
  }
}
