import { stage } from '../../src/engine/Stage';
import { listChild, makeComponent, rowItem } from '../../src/engine/testing/component';
import { startHeadless } from '../../src/engine/testing/headless';
import { timer } from '../../src/engine/Timers';
import { Tween } from '../../src/engine/Tween';
import type { ChildData } from '../../src/engine/ui/PackageFormat';
import type { UiComponent } from '../../src/engine/ui/UiComponent';
import type { UiList } from '../../src/engine/ui/UiList';
import { UiObject } from '../../src/engine/ui/UiObject';
import { root } from '../../src/engine/ui/UiRoot';
import { measure } from './measure';

const world = startHeadless();

function openList(rows: number): number {
  const list = makeComponent({ children: [listChild()] }, [rowItem()]).getChild('list') as UiList;
  list.setVirtual();
  list.itemRenderer = (index, row) => (row.data = index);
  list.numItems = rows;
  const shown = list.numChildren;
  list.parent!.dispose();
  return shown;
}

/** The children of a window with 80 elements, half of them texts. */
const elements: ChildData[] = Array.from({ length: 80 }, (_, i) => {
  const box = { name: `n${i}`, x: (i % 10) * 60, y: Math.floor(i / 10) * 50, width: 50, height: 40 };
  return i % 2 ? { kind: 'text', text: `Text ${i}`, ...box } : { kind: 'component', src: 'row', ...box };
});

function makeWindow(): UiComponent {
  return makeComponent(
    {
      children: elements,
      transitions: [
        { name: 'in', duration: 50, keys: [{ time: 0, property: 'alpha', start: 0, end: 1, duration: 50 }] },
      ],
    },
    [rowItem()],
  );
}

function listeners(): number {
  let count = stage.listenerCount;
  const walk = (node: typeof stage.root) => {
    count += node.input?.listenerCount ?? 0;
    for (const child of node.children) walk(child as typeof stage.root);
  };
  walk(stage.root);
  return count;
}

export async function run(): Promise<string[]> {
  const short = measure(() => openList(100));
  const long = measure(() => openList(100_000));
  const first = measure(() => {
    const window = makeWindow();
    world.frame();
    window.dispose();
  });
  const kept = makeWindow();
  const again = measure(() => {
    kept.removeFromParent();
    root.addChild(kept);
    world.frame();
  });

  const counts = () => [UiObject.living, listeners(), timer.count, Tween.count, stage.tickingCount];
  const cycle = () => {
    root.addChild(kept);
    kept.getTransition('in').play();
    world.advance(100);
    kept.removeFromParent();
    makeWindow().dispose();
    world.frame();
  };
  cycle();
  const before = counts();
  for (let i = 0; i < 1000; i++) cycle();
  const grown = counts().map((count, i) => count - before[i]);
  return [
    `a list of 100,000 rows opens in ${(long / short).toFixed(2)} of the time of one of 100 and holds ${openList(100_000)} rows (5 in view)`,
    `a window of 80 elements opens the second time in ${(again / first).toFixed(4)} of the first`,
    `left after 1,000 times open and close (objects, listeners, timers, tweens, animations): ${grown.join(', ')}`,
  ];
}
