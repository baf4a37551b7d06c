/** Who of the caller's office is online. */
import type { PersonType } from "../account.ts";
import type { PresenceState } from "../live.ts";
import { route, type Success } from "./route.ts";

export interface PresencePerson {
  id: string;
  role: PersonType;
  name: string;
  lastSeenAt: string | null;
  state: PresenceState;
}

export interface TeamPresence {
  /** False in an employer's account, where `people` holds only the caller. */
  canSeeTeam: boolean;
  me: string;
  /** The owner first. */
  people: PresencePerson[];
}

export const presenceApi = {
  team: route("GET", "/presence/team").typed<{ response: Success<TeamPresence> }>(),
};
