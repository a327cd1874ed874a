import { FACES, textWidth } from './fonts';
import type { Element } from './xml';

type Attrs = Record<string, string>;

/** Short names for the shared parts of package Common, and what they bring with them. */
const PARTS: Record<string, (attrs: Attrs, text: (value: string) => string) => Attrs> = {
  button: (a, text) => {
    const small = a.size === 'small';
    const width = textWidth(text(a.title ?? ''), 20, FACES.title) + (small ? 32 : 48);
    return {
      src: `Common/btn_${a.kind ?? 'gold'}`,
      // Between two sides it is as wide as they let it.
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
  // It stands where the entries of its list would.
  empty: (a) => ({ src: 'Common/empty', place: a.left || a.top ? '' : 'center' }),
};

/** The plain form of an element of the kit. */
export function expand(element: Element, text: (value: string) => string): Element {
  const part = PARTS[element.tag];
  if (!part) return element;
  const { kind: _kind, size: _size, to: _to, ...rest } = element.attrs;
  const given = Object.fromEntries(Object.entries(part(element.attrs, text)).filter(([, value]) => value !== ''));
  return {
    ...element,
    tag: 'part',
    kit: element.tag,
    attrs: { ...given, ...rest, ...(rest.w || !given.w ? {} : { w: given.w }) },
  };
}
