import { useEffect, useState } from "react";
import { useSearchParams } from "react-router";

/** True if the page was entered with `?open=new`. The query is removed, so a reload doesn't open the dialog again. */
export function useOpenNew(): boolean {
  const [params, setParams] = useSearchParams();
  const isAsked = params.get("open") === "new";
  const [wasAsked] = useState(isAsked);
  useEffect(() => {
    if (isAsked) setParams({}, { replace: true });
  }, [isAsked, setParams]);
  return wasAsked;
}
