/** Light enough to colour figures drawn in bright metal. */
export const sideColor = (isAtt: boolean | undefined): number => (isAtt ? 0x9cc6ff : 0xff9e8c);
