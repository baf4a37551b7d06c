import type { Topic } from "../../topic.ts";
import {
  adoptionPay,
  bereavementPay,
  maternityPay,
  neonatalCarePay,
  paternityPay,
  sharedParentalPay,
} from "./parentalPay.ts";
import { sickPay } from "./sickPay.ts";

export const STATUTORY_PAY_TOPICS: Topic[] = [
  sickPay,
  maternityPay,
  paternityPay,
  adoptionPay,
  sharedParentalPay,
  bereavementPay,
  neonatalCarePay,
];
