/** Space before content that is shorter than its box by `free`. */
export function spaceBefore(align: 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom', free: number): number {
  if (align === 'left' || align === 'top') return 0;
  return align === 'right' || align === 'bottom' ? free : free / 2;
}
