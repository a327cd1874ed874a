import { SysGameConfig } from './SysGameConfig';
import { TemplateReader } from './TemplateReader';
import type { TextId } from './texts';

/** Shortens a number to at most four digits: 12345 becomes "12.34K". */
export function shortNumber(value: number, nearest = false): string {
  if (SysGameConfig.editions) return shortNumberInLanguage(value);
  const size = Math.abs(value);
  const [divisor, unit] = size < 1e4 ? [1, ''] : size < 1e7 ? [1e3, 'K'] : size < 1e10 ? [1e6, 'M'] : [1e9, 'G'];
  const s = size / divisor;
  const cut = (digits: number, add = 0) => {
    const step = 10 ** digits;
    return (nearest ? Math.floor(s * step + 0.5) : Math.floor((s + add) * step + 1e-7)) / step;
  };
  const short = s >= 1000 ? cut(0) : s >= 100 ? cut(1) : s >= 10 ? cut(2, 0.001) : s;
  return `${value < 0 && short ? '-' : ''}${short}${unit}`;
}

/** Shortens a number with the language's own large units. Always rounds down. */
export function shortNumberInLanguage(value: number): string {
  const size = Math.abs(value);
  const [divisor, language]: [number, TextId] =
    size < 1e4 ? [1, 0] : size < 1e8 ? [1e4, 105457] : size < 1e12 ? [1e8, 105458] : [1e12, 105459];
  const s = size / divisor;
  const step = s >= 1000 ? 1 : s >= 100 ? 10 : s >= 10 ? 100 : 1000;
  const short = Math.floor(s * step + 1e-7) / step;
  return `${value < 0 && short ? '-' : ''}${short}${language ? TemplateReader.getLanguageById(language) : ''}`;
}
