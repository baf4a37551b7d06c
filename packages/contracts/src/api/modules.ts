/** The desktop's optional work areas, and which of them the signed-in person has switched on. */
import { route, type Success } from "./route.ts";

export interface ModuleInfo {
  _id: string;
  /** The desktop looks up the module's page and texts by this key. */
  key: string;
  name: string;
  description: string;
  icon: string;
  /** The desktop path of the module's page. */
  route: string;
  sidebarOrder: number;
  features: string[];
}

export interface ModuleState {
  isActive: boolean;
  activatedAt: string | null;
  deactivatedAt: string | null;
}

export interface ModuleEntry extends ModuleState {
  module: ModuleInfo;
}

export interface ModuleSwitchResult extends ModuleState {
  moduleId: string;
}

export const modulesApi = {
  catalogue: route("GET", "/modules").typed<{ response: Success<ModuleInfo[]> }>(),
  mine: route("GET", "/users/me/modules").typed<{ response: Success<ModuleEntry[]> }>(),
  toggle: route("PATCH", "/users/me/modules/:moduleId").typed<{
    body: { isActive: boolean };
    response: Success<ModuleSwitchResult>;
  }>(),
  setMany: route("PUT", "/users/me/modules").typed<{
    body: { preferences: { moduleId: string; isActive: boolean }[] };
    response: Success<ModuleSwitchResult[]>;
  }>(),
};
