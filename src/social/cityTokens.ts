import { TemplateReader } from '../core/TemplateReader';

const COLOR = '#F8DA48';
const TOKEN = '\\{c_(\\d(?:a_\\d)*)\\}';
/** Cities without a number. */
const NAMELESS = [11, 21];

const token = (id: number | string) => `{c_${[...String(id)].join('a_')}}`;
const idOf = (digits: string) => digits.replaceAll('a_', '');
const quoted = (name: string) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
/** In alphabets a name counts as a whole word only; other scripts have no gaps. */
const isAlphabetic = (name: string) =>
  /^[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{N}\p{P}\p{Zs}]+$/u.test(name);

const numbered = ({ id, name }: { id: number; name: string }) => `${id}${isAlphabetic(name) ? ' ' : ''}${name}`;

/** Cities that a line names, by name, as "12 Oakford" or as "12城", become tokens. */
export function citiesToTokens(text: string): string {
  const cities = [...TemplateReader.getTemplateArray('City')].sort((a, b) => b.name.length - a.name.length);
  const ids = new Map(cities.map((city) => [city.name, city.id]));
  const names = cities
    .filter(({ name }) => name)
    .map(({ name }) => (isAlphabetic(name) ? `${quoted(name)}(?![\\p{L}\\p{N}])` : quoted(name)));
  const tokens = text.replace(new RegExp([...names, '\\d+城'].join('|'), 'gu'), (found, at: number) => {
    if (isAlphabetic(found) && /[\p{L}\p{N}]$/u.test(text.slice(0, at))) return found;
    const id = ids.get(found) ?? Number.parseInt(found, 10);
    return TemplateReader.getTemplateById('City', id) ? token(id) : found;
  });
  // A link brings the city's number with it, and its brackets.
  return tokens
    .replace(new RegExp(`(\\d+) ?(${TOKEN})`, 'g'), (found, number: string, city: string, digits: string) =>
      number === idOf(digits) ? city : found,
    )
    .replace(new RegExp(`\\[(${TOKEN})\\]`, 'g'), '$1');
}

/** Tokens become links whose target is the city. */
export function tokensToLinks(text: string): string {
  return text.replace(new RegExp(TOKEN, 'g'), (found, digits: string) => {
    const city = TemplateReader.getTemplateById('City', idOf(digits));
    if (!city) return found;
    return `<a href='${city.id}'>[color=${COLOR}][${NAMELESS.includes(city.cityType) ? city.name : numbered(city)}][/color]</a>`;
  });
}

/** "[12 Oakford]" for the name of a city, else the text as it is. */
export function numberedCity(name: string): string {
  const city = TemplateReader.getTemplateArray('City').find((row) => row.name === name);
  return city ? `[${numbered(city)}]` : name;
}
