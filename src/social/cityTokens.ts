import { TemplateReader } from '../core/TemplateReader';

const COLOR = '#F8DA48';
const TOKEN = '\\{c_(\\d(?:a_\\d)*)\\}';
/** Values of `cityType` whose cities are shown without their number. */
const NAMELESS = [11, 21];

const token = (id: number | string) => `{c_${[...String(id)].join('a_')}}`;
const idOf = (digits: string) => digits.replaceAll('a_', '');
const quoted = (name: string) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
/** In alphabetic scripts a city name must be a whole word. Other scripts have no spaces between words. */
const isAlphabetic = (name: string) =>
  /^[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{N}\p{P}\p{Zs}]+$/u.test(name);

/** Whether a found name is only the end of a longer word, such as "ford" in "Oakford". */
const isPartOfLongerWord = (name: string, textBefore: string) =>
  isAlphabetic(name) && /[\p{L}\p{N}]$/u.test(textBefore);

const numbered = ({ id, name }: { id: number; name: string }) => `${id}${isAlphabetic(name) ? ' ' : ''}${name}`;

/**
 * Replaces cities in a text, such as "Oakford" or "12城", by tokens such as "{c_1a_2}". Also "12 Oakford" and
 * "[Oakford]" become only the token, because the link that is shown for it has the number and brackets.
 */
export function citiesToTokens(text: string): string {
  // Long names first: the expression takes the first name that matches, which could be the start of a longer one.
  const cities = [...TemplateReader.getTemplateArray('City')].sort((a, b) => b.name.length - a.name.length);
  const ids = new Map(cities.map((city) => [city.name, city.id]));
  const names = cities.map(({ name }) => name).filter(Boolean);
  const textWithTokens = text.replace(cityExpression(names), (nameOrNumber, at: number) => {
    if (isPartOfLongerWord(nameOrNumber, text.slice(0, at))) return nameOrNumber;
    const id = ids.get(nameOrNumber) ?? Number.parseInt(nameOrNumber, 10);
    return TemplateReader.getTemplateById('City', id) ? token(id) : nameOrNumber;
  });
  return withoutTypedNumbers(textWithTokens);
}

/** Matches the names, and numbers such as "12城". An alphabetic name must not be the start of a longer word. */
function cityExpression(names: readonly string[]): RegExp {
  const patternOf = (name: string) => (isAlphabetic(name) ? `${quoted(name)}(?![\\p{L}\\p{N}])` : quoted(name));
  return new RegExp([...names.map(patternOf), '\\d+城'].join('|'), 'gu');
}

/**
 * Removes a city's number and brackets if the player has typed them, as in "12 Oakford" or "[Oakford]": `tokensToLinks`
 * adds them.
 */
function withoutTypedNumbers(text: string): string {
  return text
    .replace(new RegExp(`(\\d+) ?(${TOKEN})`, 'g'), (found, number: string, city: string, digits: string) =>
      number === idOf(digits) ? city : found,
    )
    .replace(new RegExp(`\\[(${TOKEN})\\]`, 'g'), '$1');
}

/** Replaces city tokens such as "{c_1a_2}" by links that show the city. */
export function tokensToLinks(text: string): string {
  return text.replace(new RegExp(TOKEN, 'g'), (found, digits: string) => {
    const city = TemplateReader.getTemplateById('City', idOf(digits));
    if (!city) return found;
    return `<a href='${city.id}'>[color=${COLOR}][${NAMELESS.includes(city.cityType) ? city.name : numbered(city)}][/color]</a>`;
  });
}

/** Returns "[12 Oakford]" for the name of a city, any other text unchanged. */
export function numberedCity(name: string): string {
  const city = TemplateReader.getTemplateArray('City').find((row) => row.name === name);
  return city ? `[${numbered(city)}]` : name;
}
