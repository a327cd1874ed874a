export const COLORS = {
  ink: '#2a2023',
  stone: '#d3c7ac',
  dark: '#a2988c',
  plaster: '#f0e1bf',
  wood: '#b08150',
  beam: '#704b31',
  red: '#ba4a3b',
  blue: '#466f9f',
  thatch: '#d9ae54',
  slate: '#64748a',
  green: '#6b8b4d',
  gold: '#eab642',
  cloth: '#f1e6cc',
  purple: '#7b5486',
  earth: '#bd9f6b',
  sand: '#ead39c',
  rock: '#aba092',
  iron: '#5d5d68',
  leaf: '#5f8443',
  char: '#4a4040',
  steel: '#dfe6ed',
  water: '#7fb3cf',
  shade: '#20122b',
};

/** How much red, green and blue a lighter colour gains. With less blue it turns a little yellow. */
const GAIN_OF_CHANNELS = [1.1, 1, 0.7];
/** The shares of red, green and blue that the darkest colour keeps. With less green it turns a little violet. */
const KEPT_IN_DARKNESS = [0.1, 0.03, 0.2];

const lighten = (value: number, factor: number, channel: number): number =>
  value + (255 - value) * (factor - 1) * GAIN_OF_CHANNELS[channel];
const darken = (value: number, factor: number, channel: number): number =>
  value * (factor + (1 - factor) * KEPT_IN_DARKNESS[channel]);

/** Makes a colour ("#rrggbb") darker with a factor below 1, and lighter with one above 1. */
export function tone(color: string, factor: number): string {
  const change = factor > 1 ? lighten : darken;
  const channels = [1, 3, 5].map((start, channel) => {
    const value = parseInt(color.slice(start, start + 2), 16);
    const changed = Math.min(255, Math.round(change(value, factor, channel)));
    return changed.toString(16).padStart(2, '0');
  });
  return `#${channels.join('')}`;
}
