import { Companies } from "../../../records/workforce/companies.ts";

/**
 * Earlier releases could change one of the two copies of the setting. The one of the payments counts, so that what is due
 * doesn't change in the middle of a quarter. Where it was never chosen, the choice in the EPS settings does.
 */
export async function alignPaymentFrequency(): Promise<void> {
  await Companies.updateMany(
    {
      "rtiSettings.hmrcPaymentFrequency": null,
      "rtiSettings.payePaymentFrequency": "quarterly",
    },
    { $set: { "rtiSettings.hmrcPaymentFrequency": "quarterly" } },
    { timestamps: false },
  );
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
