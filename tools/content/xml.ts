import { XMLParser, XMLValidator } from 'fast-xml-parser';
import { readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { SourceError } from '../../server/core/SourceError';
import { checkAttributes } from './vocabulary';

export interface Element {
  tag: string;
  attrs: Record<string, string>;
  children: Element[];
  file: string;
  line: number;
  /**
   * The name of the element in the source, such as "button", after `expandKitElement` has turned it into a `<part>`.
   */
  kit?: string;
}

const parser = new XMLParser({
  ignoreAttributes: false,
  attributeNamePrefix: '',
  preserveOrder: true,
  captureMetaData: true,
  parseAttributeValue: false,
  ignoreDeclaration: true,
  commentPropName: '#comment',
  processEntities: true,
});

const META = XMLParser.getMetaDataSymbol() as unknown as symbol;

/** The values of a list in which ranges are shortened: "1-3 8" gives 1, 2, 3 and 8. */
const valuesIn = (list: string): string[] =>
  list.split(/\s+/).flatMap((entry) => {
    const range = /^(\d+)-(\d+)$/.exec(entry);
    if (!range) return [entry];
    const [from, to] = [Number(range[1]), Number(range[2])];
    return Array.from({ length: to - from + 1 }, (_, i) => String(from + i));
  });

/** A copy of an element and its children, with `value` in place of every `$` in their attributes. */
const fillIn = (template: Element, value: string): Element => ({
  ...template,
  attrs: Object.fromEntries(Object.entries(template.attrs).map(([name, text]) => [name, text.replaceAll('$', value)])),
  children: template.children.map((child) => fillIn(child, value)),
});

/** `each="1-5 8"` repeats an element for each of these values, and puts the value in place of every `$`. */
function repeated(element: Element): Element[] {
  const { each, ...attrs } = element.attrs;
  if (!each) return [element];
  return valuesIn(each).map((value) => fillIn({ ...element, attrs }, value));
}

/** Returns a function that gives the line, from 1, of a place in the text. */
function lineFinder(text: string): (index: number) => number {
  const starts = [0];
  for (let i = text.indexOf('\n'); i >= 0; i = text.indexOf('\n', i + 1)) starts.push(i + 1);
  // Searches by halves, because files have thousands of elements.
  return (index) => {
    let low = 0;
    for (let high = starts.length; high - low > 1;) {
      const middle = (low + high) >> 1;
      if (starts[middle] <= index) low = middle;
      else high = middle;
    }
    return low + 1;
  };
}

/** An element as the parser returns it: its content under its tag, and its attributes under ":@". */
type Raw = Record<string, unknown> & { ':@'?: Record<string, string> };

/** Reads what the parser returns for `<text name="title"/>`: `{ text: [], ':@': { name: 'title' } }`. */
function readRaw(raw: Raw) {
  const tag = Object.keys(raw).find((key) => key !== ':@')!;
  // The parser notes under the symbol `META` where each element begins.
  const meta = (raw as never as Record<symbol, { startIndex: number }>)[META];
  return { tag, attrs: raw[':@'] ?? {}, children: raw[tag] as Raw[], start: meta?.startIndex ?? 0 };
}

/** Reads the root element of a file. All elements know their line, for error messages. */
export function readXml(path: string): Element {
  const file = relative(process.cwd(), path);
  const text = readFileSync(path, 'utf8');
  const valid = XMLValidator.validate(text);
  if (valid !== true) throw new SourceError(file, valid.err.line, valid.err.msg);
  const lineOf = lineFinder(text);
  const convert = (raw: Raw): Element | null => {
    const { tag, attrs, children, start } = readRaw(raw);
    if (tag === '#text' || tag === '#comment') return null;
    const line = lineOf(start);
    checkAttributes(tag, attrs, file, line);
    const elements = children.map(convert).filter((child) => child !== null);
    // A child with the attribute `each` becomes several elements.
    return { tag, file, line, attrs, children: elements.flatMap(repeated) };
  };
  const root = (parser.parse(text) as Raw[]).map(convert).find((element) => element !== null);
  if (!root) throw new SourceError(file, 1, 'the file is empty');
  return root;
}
