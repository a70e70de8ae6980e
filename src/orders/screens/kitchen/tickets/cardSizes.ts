import { scaleKdsSize } from "../../../rules/kds/fontScale.ts";

export type KdsCardSizes = ReturnType<typeof resolveKdsCardSizes>;

/** The sizes that follow the kitchen's font scale; pills, spacing and the footer button do not. */
export function resolveKdsCardSizes(isTablet: boolean, fontScale: number) {
  const size = (tablet: number, phone: number) => scaleKdsSize(isTablet ? tablet : phone, fontScale);
  return {
    title: size(20, 16),
    number: size(14, 12.5),
    quantityWidth: size(30, 26),
    quantity: size(16, 13.5),
    name: size(17, 14),
    nameLineHeight: size(22, 18),
    extras: size(13.5, 12),
    buttonHeight: size(38, 30),
    buttonWidth: size(74, 62),
    buttonText: size(14, 12),
  };
}
