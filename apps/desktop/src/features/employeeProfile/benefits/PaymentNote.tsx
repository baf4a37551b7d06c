import { Banner } from "@quorvex/ui/Banner";

interface Props {
  text: string | null;
  tone?: "info" | "warning";
}

/** Says what was paid or taxed already. */
export function PaymentNote({ text, tone = "warning" }: Props) {
  return text && <Banner tone={tone}>{text}</Banner>;
}
