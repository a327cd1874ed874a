/** Colours by the names that screens use. */
export const COLORS: Record<string, string> = {
  ink: '#12161d',
  panel: '#1b222d',
  well: '#0e131b',
  raised: '#273142',
  line: '#3b475c',
  text: '#efe3c8',
  dim: '#a79d86',
  gold: '#f3d48c',
  bright: '#ffe7b0',
  dark: '#2a1c08',
  red: '#e27560',
  green: '#7fd0ae',
  blue: '#8fb8e8',
  danger: '#b8422e',
  gain: '#4f9f7c',
  calm: '#4677b0',
  q1: '#aeb6c2',
  q2: '#7cc58f',
  q3: '#79aee8',
  q4: '#bd8be3',
  q5: '#efb05c',
  q6: '#f07c68',
};

/** Frame colours by quality, from 1 to 6. Only heroes can have quality 7. */
export const QUALITY = ['#8f98a6', '#8f98a6', '#56a36b', '#4f86c9', '#9a62c9', '#d8923a', '#cf4a3a', '#e9c25c'];

/** Upper and lower colour of an emblem, by tone. */
export const TONES: Record<string, [string, string]> = {
  gold: ['#fff2d0', '#c99a4a'],
  bright: ['#ffe7b0', '#c98f3a'],
  dark: ['#3a2a12', '#241708'],
  dim: ['#8d8670', '#6b6453'],
  silver: ['#eef3fa', '#8e9db3'],
  blue: ['#c4dcf8', '#5a8ac4'],
  red: ['#ffc2b4', '#c4503c'],
  green: ['#c2f0d8', '#4f9f7c'],
  white: ['#ffffff', '#e8e8e8'],
  bronze: ['#f2cfaa', '#a5673a'],
  flame: ['#fff0a0', '#e8542a'],
  figure: ['#ffffff', '#aeb6c6'],
};

export function color(value: string): string {
  return COLORS[value] ?? value;
}
