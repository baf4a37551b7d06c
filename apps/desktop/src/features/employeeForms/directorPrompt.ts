import { getItem, setItem } from "../../shared/storage.ts";

const KEY = "DirectorAskAgain";

/** Whether a pay run should ask for the NIC method of directors who have none. */
export function shouldAskAboutDirectors(): boolean {
  return getItem<unknown>(KEY, true) !== false;
}

export function stopAskingAboutDirectors(): void {
  setItem(KEY, false);
}
