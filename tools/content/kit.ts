import { FACES, textWidth } from './fonts';
import type { Element } from './xml';

type Attrs = Record<string, string>;

/** Short element names for the shared components of package Common, and the attributes that each of them sets. */
const PARTS: Record<string, (attrs: Attrs, text: (value: string) => string) => Attrs> = {
  button: (a, text) => {
    const small = a.size === 'small';
    const width = textWidth(text(a.title ?? ''), 20, FACES.title) + (small ? 32 : 48);
    return {
      src: `Common/btn_${a.kind ?? 'gold'}`,
      // A button with both `left` and `right` gets its width from them.
      w: a.w ?? (a.left && a.right ? '' : String(Math.max(width, small ? 88 : 128))),
      h: a.h ?? (small ? '44' : '50'),
    };
  },
  tab: (a) => ({ src: 'Common/tab', h: a.h ?? '44', w: a.w ?? '' }),
  check: (a, text) => ({ src: 'Common/check', w: a.w ?? String(textWidth(text(a.title ?? ''), 20, FACES.text) + 50) }),
  radio: (a, text) => ({ src: 'Common/radio', w: a.w ?? String(textWidth(text(a.title ?? ''), 20, FACES.text) + 50) }),
  close: () => ({ src: 'Common/btn_close' }),
  help: () => ({ src: 'Common/btn_help' }),
  iconbutton: (a) => ({ src: `Common/btn_icon${a.kind ? `_${a.kind}` : ''}` }),
  arrow: (a) => ({ src: `Common/btn_${a.to ?? 'right'}` }),
  bar: (a) => ({ src: `Common/bar_${a.kind ?? 'gold'}`, h: a.h ?? '16' }),
  slider: () => ({ src: 'Common/slider' }),
  slot: () => ({ src: 'Common/Com_Slot_Default' }),
  skill: () => ({ src: 'Common/skill_slot' }),
  hero: () => ({ src: 'Common/hero_card' }),
  head: () => ({ src: 'Common/player_head' }),
  flag: () => ({ src: 'Common/legion_flag' }),
  medal: () => ({ src: 'Common/medal' }),
  price: (a) => ({ src: a.align === 'left' ? 'Common/price_left' : 'Common/price' }),
  pricebutton: () => ({ src: 'Common/btn_price' }),
  resource: () => ({ src: 'MainInterface/Com_ResShow' }),
  stars: () => ({ src: 'Common/Com_Star' }),
  counter: () => ({ src: 'Common/counter' }),
  combo: () => ({ src: 'Common/combo' }),
  heading: () => ({ src: 'Common/heading' }),
  // The text of an empty list is in the middle, where the entries would be.
  empty: (a) => ({ src: 'Common/empty', place: a.left || a.top ? '' : 'center' }),
};

/**
 * Turns an element of the kit, such as `<button>`, into the `<part>` that it is short for. Other elements stay as they
 * are. `text` translates a title, since some parts are as wide as their title.
 */
export function expandKitElement(element: Element, text: (value: string) => string): Element {
  const part = PARTS[element.tag];
  if (!part) return element;
  // The component, its size and place. An empty value means that the component has no such attribute.
  const defaults = Object.fromEntries(Object.entries(part(element.attrs, text)).filter(([, value]) => value !== ''));
  // `part` has used these attributes to choose the component and its size.
  const { kind: _kind, size: _size, to: _to, ...ownAttributes } = element.attrs;
  return { ...element, tag: 'part', kit: element.tag, attrs: { ...defaults, ...ownAttributes } };
}
