import type { ReactNode } from "react";
import { useTheme } from "../theme/ThemeProvider";
import { BrandTop } from "./BrandTop";
import { TitleRow, type TitleRowProps } from "./TitleRow";

interface HeaderProps extends TitleRowProps {
  /** Drawn below the title, inside the band. */
  children?: ReactNode;
  /** The deeper band of list screens. */
  tall?: boolean;
  padBottom?: number;
  /** No ground cap. Always set inside a `ListSurface`. */
  flat?: boolean;
}

/** The header of a sub-page. */
export function Header({ children, tall, padBottom, flat, ...row }: HeaderProps) {
  const { space, colors } = useTheme();
  return (
    <BrandTop
      paddingBottom={padBottom ?? (tall ? space.topShortBottom : space.topBottom)}
      ground={flat ? undefined : colors.bg}
    >
      <TitleRow {...row} />
      {children}
    </BrandTop>
  );
}
