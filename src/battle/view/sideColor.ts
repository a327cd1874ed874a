/** Tint for attackers and defenders. It is light, because the units are drawn in bright colours. */
export const sideColor = (isAtt: boolean | undefined): number => (isAtt ? 0x8fc4ff : 0xff8f6e);
