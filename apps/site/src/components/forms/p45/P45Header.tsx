import { HmrcLogo } from "../HmrcLogo.tsx";
import { Abs, Lab } from "./shared.tsx";

interface P45HeaderProps {
  title1: string;
  title2: string;
  sub: string;
  capitalsNote?: boolean;
}

export function P45Header({ title1, title2, sub, capitalsNote = false }: P45HeaderProps) {
  const title = { fontSize: "14pt", fontWeight: 700 };
  return (
    <>
      <Abs left={14} top={11}>
        <HmrcLogo />
      </Abs>
      <Abs left={100} top={7} width={97} style={{ textAlign: "right", lineHeight: 1.1 }}>
        <div style={title}>{title1}</div>
        <div style={title}>{title2}</div>
        <div style={{ fontSize: "12pt" }}>{sub}</div>
      </Abs>
      <Abs left={13} top={27} width={184} height={3.5} style={{ background: "#000" }} />
      {capitalsNote && (
        <Lab left={15} top={31.5} width={150}>
          Use capital letters when filling in this form
        </Lab>
      )}
    </>
  );
}
