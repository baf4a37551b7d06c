export interface Named {
  firstName?: string | null;
  lastName?: string | null;
}

/** "Ada Lovelace"; "" if there is neither name. */
export function fullName(person: Named | null | undefined): string {
  return `${person?.firstName ?? ""} ${person?.lastName ?? ""}`.trim();
}
