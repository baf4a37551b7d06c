import type { Stop } from "../../../test/stop.ts";

export const stops: Stop[] = [{ name: "login", route: "/login", as: "visitor" }];
