import { useEffect } from "react";
import { goBack } from "../../lib/navigation";
import { isLocked } from "../../session/lock";
import { Splash } from "./Splash";

function Leave() {
  useEffect(() => goBack(), []);
  return null;
}

/** A link to a route that this version doesn't have starts the app as usual, or leaves an open app where it was. */
export function UnknownLink() {
  return isLocked() ? <Splash /> : <Leave />;
}
