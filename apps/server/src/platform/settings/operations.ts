/** Read only by the operators' scripts. */
import { z } from "zod";
import { optional } from "./fields.ts";

export const operationsSettings = {
  /** Alternative names of `MONGODB_URI`. */
  MONGO_URI: optional,
  DB_URI: optional,
  MONGO_URL: optional,
  /** For the mobile API's database user: who may create it, its password, and its connection string. */
  MONGO_ADMIN_URI: optional,
  MOBILE_DB_PASSWORD: optional,
  MOBILE_MONGODB_URI: optional,
  /** The website that an earlier default wrote on every company. */
  COMPANY_WEBSITE_PLACEHOLDER: z.string().min(1).default("https://quorvex.example"),
};
