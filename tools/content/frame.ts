import { DEFINITIONS } from './elements';
import type { Element } from './xml';

/** Height of the title bar by frame, if it is not 60. */
const TITLE_BAR_HEIGHTS: Record<string, number> = { tips: 0, popup: 52 };

/**
 * Adds the frame that the `frame` attribute names, such as a window or dialog, and puts the content below its title
 * bar.
 */
export function withFrame(root: Element): Element {
  const { frame, title, behind } = root.attrs;
  if (!frame) return root;

  const framePart: Element = {
    ...root,
    tag: 'part',
    children: [],
    attrs: {
      name: frame === 'dialog' ? 'com_dialog' : 'com_window',
      src: `Common/com_${frame}`,
      left: '0',
      top: '0',
      right: '0',
      bottom: '0',
      ...(title ? { texts: `title=${title}` } : {}),
      ...(behind ? { data: behind } : {}),
    },
  };

  const content: Element = {
    ...root,
    tag: root.attrs.dir === 'row' ? 'row' : 'column',
    attrs: {
      align: 'stretch',
      ...Object.fromEntries(Object.entries(root.attrs).filter(([name]) => ['gap', 'align', 'justify'].includes(name))),
      grow: '1',
      pad: root.attrs.pad ?? (frame === 'tips' ? '22' : '20 26 24 26'),
    },
    children: root.children.filter((child) => !DEFINITIONS.has(child.tag) && !child.attrs.unframed),
  };

  // Unframed children are placed over the whole window, also over its title bar.
  const unframed = root.children.filter((child) => child.attrs.unframed);
  // The point beside a dialog's title at which a rise of the player's power is shown.
  if (frame === 'dialog')
    unframed.push({
      ...root,
      tag: 'graph',
      children: [],
      attrs: { name: 'point_power_onlymark', left: '330', top: '32', w: '1', h: '1', touch: 'false' },
    });

  // The attributes listed here belong to the frame and to the content now.
  const { frame: _f, title: _t, behind: _b, pad: _p, gap: _g, align: _a, justify: _j, dir: _d, ...attrs } = root.attrs;
  const definitions = root.children.filter((child) => DEFINITIONS.has(child.tag));
  return {
    ...root,
    attrs: { ...attrs, pad: `${TITLE_BAR_HEIGHTS[frame] ?? 60} 0 0 0` },
    children: [framePart, content, ...unframed, ...definitions],
  };
}
