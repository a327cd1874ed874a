/*
 * Tests layouts from the built UI packages on a stage without a screen. The first test creates
 * each screen of the design size, measures its buttons at the design size and at two other sizes,
 * and collects the pairs that overlap only at the other sizes. The other two open a dialog, change
 * the stage or the notch, and compare button places before and after. Places are compared in stage
 * coordinates, and each test calls `startPanels` before it creates a view.
 */
import { readFileSync } from 'node:fs';
import { expect, it, onTestFinished } from 'vitest';
import type { ComponentData } from '../../engine/ui/PackageFormat';
import { UiButton } from '../../engine/ui/UiButton';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { root } from '../../engine/ui/UiRoot';
import { stage } from '../../engine/Stage';
import { QF_Dialog } from './QF_Dialog';
import { startPanels } from './testing/panels';
import { SysGameConfig } from '../../core/SysGameConfig';

const DESIGN = [1334, 750] as const;
const PHONE = [1624, 750] as const;
const TABLET = [1334, 1000] as const;
/** Pixels by which two buttons may overlap, because their borders are transparent. */
const EDGE = 8;
/** Not tested, because this screen sets the positions of its buttons in code and not in its layout. */
const MOVING = 'Hero3/HeroUI';

/**
 * The search stops at a button, so parts inside it are not compared with it. A hidden or
 * untouchable component drops out with everything in it, and the content of lists is skipped.
 */
const buttonsIn = (view: UiComponent): UiObject[] =>
  view.children
    .filter((child) => child.shown && child.touchable)
    .flatMap((child) => {
      if (child instanceof UiButton) return child;
      return child instanceof UiComponent && !(child instanceof UiList) ? buttonsIn(child) : [];
    });

/** Names of the buttons that overlap at this screen size. */
function overlaps(view: UiComponent, [width, height]: readonly [number, number]): string[] {
  view.setSize(width, height);
  const boxes = buttonsIn(view).map((button) => ({
    name: button.name,
    from: button.localToStage(0, 0),
    to: button.localToStage(button.width, button.height),
  }));
  // `slice(i + 1)` takes each pair once and in child order, so a pair has the same text at every
  // size. The caller relies on this when it looks the text up. Horizontally, boxes from 100 to 200
  // and from 190 to 300 share 10 pixels, which is more than `EDGE`; from 192 they share 8, which
  // is allowed.
  return boxes.flatMap((a, i) =>
    boxes
      .slice(i + 1)
      .filter(
        (b) =>
          Math.min(a.to.x, b.to.x) - Math.max(a.from.x, b.from.x) > EDGE &&
          Math.min(a.to.y, b.to.y) - Math.max(a.from.y, b.from.y) > EDGE,
      )
      .map((b) => `${a.name} and ${b.name}`),
  );
}

it('buttons that are separate in the design do not overlap on phones and tablets', () => {
  startPanels();
  const found = new Set<string>();
  for (const address of JSON.parse(readFileSync('build/res/fg/index.json', 'utf8')) as string[]) {
    const item = UiPackage.itemByUrl(`ui://${address}`)?.item as ComponentData;
    if (item.width !== DESIGN[0] || item.height !== DESIGN[1] || address === MOVING) continue;
    const view = UiPackage.createByUrl(`ui://${address}`) as UiComponent;
    root.addChild(view);
    const compare = () => {
      // Measured again for each page, because a page can show or move other buttons. Pairs that
      // already overlap in the design are not reported.
      const before = overlaps(view, DESIGN);
      for (const size of [PHONE, TABLET])
        for (const pair of overlaps(view, size))
          if (!before.includes(pair)) found.add(`${address} at ${size.join('x')}: ${pair}`);
    };
    for (const { name, pages, start = 0 } of item.controllers ?? []) {
      for (const page of pages.keys()) {
        view.setPage(name, page);
        compare();
      }
      // Back to the start page, so that the next controller is tested with the others at their
      // start. Combinations of pages are not tried.
      view.setPage(name, start);
    }
    compare();
    view.dispose();
  }
  expect([...found]).toEqual([]);
});

it('children of the title bar stay there on tablets', () => {
  startPanels();
  const dialog = new QF_Dialog('Recharge/Recharge');
  const gold = dialog.view.getChild('com_res_10001');
  const place = gold.localToStage(0, 0).y;
  stage.resize(...TABLET);
  dialog.resize();
  expect(gold.localToStage(0, 0).y).toBe(place);
});

it('the buttons of the frame stay beside the notch, and return when the device is turned', () => {
  startPanels();
  // The configuration is shared, so the notch is reset even if an expectation fails.
  onTestFinished(() => void (SysGameConfig.NotchLeft = SysGameConfig.NotchRight = 0));
  stage.resize(...PHONE);
  const dialog = new QF_Dialog('Recharge/Recharge');
  const buttons = [dialog.btnClos!, dialog.m_btnHelp!];
  const places = (left: number, right: number) => {
    Object.assign(SysGameConfig, { NotchLeft: left, NotchRight: right });
    dialog.resize();
    return buttons.map((button) => Math.round(button.localToStage(0, 0).x));
  };
  const [back, help] = places(0, 0);
  expect(places(40, 0)).toEqual([back + 40, help]);
  expect(places(0, 30)).toEqual([back, help - 30]);
  // Without a notch the buttons must be exactly where they began, so shifts may not add up over
  // several resizes.
  expect(places(0, 0)).toEqual([back, help]);
});
