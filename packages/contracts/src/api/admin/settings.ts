/** The operators' free key/value store. Nothing else in the system reads it. */
import { route, type Success } from "../route.ts";

export interface SettingView {
  _id: string;
  key: string;
  /** Any JSON. */
  value: unknown;
  description: string;
  updatedBy: string | null;
  createdAt: string;
  updatedAt: string;
}

export const adminSettingsApi = {
  list: route("GET", "/settings").typed<{ response: Success<SettingView[]> }>(),
  /** Without `description`, the stored one stays. */
  upsert: route("PUT", "/settings/:key", { longTexts: ["value"] }).typed<{
    body: { value: unknown; description?: string };
    response: Success<SettingView>;
  }>(),
};
