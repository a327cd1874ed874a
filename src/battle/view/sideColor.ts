/** Light enough to colour figures drawn in bright metal. */
export const sideColor = (isAtt: boolean | undefined): number => (isAtt ? 0x8fc4ff : 0xff8f6e);
