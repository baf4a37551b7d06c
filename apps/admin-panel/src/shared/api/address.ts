/** The admin API's base address, fixed when the panel is built (see vite.config.ts). */
export const API_BASE = String(import.meta.env["QUORVEX_ADMIN_API_URL"] ?? "");
