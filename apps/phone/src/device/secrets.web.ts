/** A browser has no secure store. That is one reason why the web build is for development only. */
import type * as Native from "./secrets";

export const secrets: typeof Native.secrets = {
  read: async (key) => localStorage.getItem(key),
  write: async (key, value) => localStorage.setItem(key, value),
  remove: async (key) => localStorage.removeItem(key),
};
