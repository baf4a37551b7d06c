/** Read only by the operators' scripts. */
import { z } from "zod";
import { optional } from "./fields.ts";

export const operationsSettings = {
  /** Alternative names of `MONGODB_URI`. */
  MONGO_URI: optional,
  DB_URI: optional,
  MONGO_URL: optional,
  /** The website that an earlier default wrote on every company. */
  COMPANY_WEBSITE_PLACEHOLDER: z.string().min(1).default("https://quorvex.example"),
};
