import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { CardPage } from "../CardPage.tsx";

export function AccountPage(props: { icon: LucideIcon; title: string; children: ReactNode }) {
  return (
    <CardPage locale="en" note="Quorvex will never ask for your password by email." {...props} />
  );
}
