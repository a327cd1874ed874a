import { SourceError } from '../../server/core/SourceError';

const words = (text: string) => new Set(text.trim().split(/\s+/));

const ANIMATED_PROPERTIES =
  'xy size scale pivot alpha rotation skew visible color filter clip transition shake text icon';
const ATTRIBUTES_BY_TAG: Record<string, Set<string>> = {
  key: words(`each of at for ease label repeat yoyo ${ANIMATED_PROPERTIES}`),
  look: words('on tween xy size scale alpha rotation color stroke text icon fontSize grayed touchable playing frame'),
};
/** Attributes of all other elements: layout, texts, pictures, lists, root elements and packages. */
const COMMON_ATTRIBUTES = words(`
  name id each show visible touch alpha gray blend scale rotation pivot anchor data sort tie
  w h minw minh size grow self margin left right top bottom place
  dir gap pad align justify wrap live skin tint fill fillalpha corner unframed
  text title font color valign leading spacing stroke strokecolor shadow struck auto prompt max restrict password keyboard
  src icon tone iconsize flip url fit shrink playing frame shape line linecolor points
  texts pages titleSize titlecolor selected value min kind to
  layout item columns lines select controller stretch scroll snap step scrollbar bounce indent
  type mode press opaque clip direction mask inverted reversed whole dropdown entries start ms
  svg chars edge density building look behind like swap alone
`);

/** Elements whose attribute `dir` makes them a row. Inside them, `<row>` and `<column>` do that. */
const COMPONENTS = new Set(['component', 'com', 'item']);

/** Refuses unknown attributes. Without this check a misspelt attribute would be ignored without a message. */
export function checkAttributes(tag: string, attributes: Record<string, string>, file: string, line: number): void {
  const known = ATTRIBUTES_BY_TAG[tag] ?? COMMON_ATTRIBUTES;
  const isKnown = (name: string) => known.has(name) && (name !== 'dir' || COMPONENTS.has(tag));
  const unknown = Object.keys(attributes).find((name) => !isKnown(name));
  if (unknown)
    throw new SourceError(file, line, `<${tag}> has no attribute "${unknown}"; tools/content/vocabulary.ts lists them`);
}
