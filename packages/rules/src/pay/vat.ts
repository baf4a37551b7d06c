/** VAT on VAT-exclusive and VAT-inclusive prices. Rates are whole percentages. */
import { toPenny } from "../money/pounds.ts";

export interface VatPrice {
  net: number;
  vat: number;
  gross: number;
}

export function calculateVatFromNet(net: number, ratePercent: number): VatPrice {
  const vat = (net * ratePercent) / 100;
  return { net, vat: toPenny(vat), gross: toPenny(net + vat) };
}

export function calculateVatFromGross(gross: number, ratePercent: number): VatPrice {
  const net = gross / (1 + ratePercent / 100);
  return { net: toPenny(net), vat: toPenny(gross - net), gross };
}
