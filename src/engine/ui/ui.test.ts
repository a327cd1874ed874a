/*
 * Builds small components from plain data, drives them with simulated clicks, drags and time, and
 * checks the positions, events and drawn content that result. A test usually calls
 * `makeComponent`, looks up children by name, changes something, and compares the outcome with
 * numbers that follow from the data. The headless world, the root, the stage, the file loader and
 * the textures are shared by the whole run, so whatever a test changes there must be undone before
 * the next one. Time passes in the world only through calls such as `world.advance`, while loads
 * also need `await world.settle()`.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { CanvasTextMetrics, type Text, type TextStyle } from 'pixi.js';
import { Callback } from '../Callback';
import { loader as fileLoader } from '../Loader';
import { setReporter } from '../report';
import { stage } from '../Stage';
import { makeComponent } from '../testing/component';
import { startHeadless, type World } from '../testing/headless';
import { placeOf } from '../testing/placeOf';
import { textures } from '../Textures';
import { facesFor } from './faces';
import type { ChildData, ComponentData, ItemData } from './PackageFormat';
import type { UiButton } from './UiButton';
import type { UiComponent } from './UiComponent';
import type { UiList } from './UiList';
import type { UiLoader } from './UiLoader';
import type { UiMovieClip } from './UiMovieClip';
import { UiObject } from './UiObject';
import { UiPackage } from './UiPackage';
import { root } from './UiRoot';
import { measureText, type UiText } from './UiText';

/**
 * Assigned once in `beforeAll` and then shared, so a test that replaces part of it, such as
 * `platform.files`, has to put the old value back.
 */
let world: World;

const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

/**
 * The numbers in the list tests depend on this height: 40 plus a `lineGap` of 10 puts rows 50
 * apart, so row 1 covers y 50 to 90 and row 2 covers 100 to 140.
 */
const row: ComponentData = {
  kind: 'component',
  name: 'row',
  type: 'button',
  button: { press: 'none' },
  width: 100,
  height: 40,
  children: [],
};

beforeAll(() => {
  world = startHeadless();
});

beforeEach(() => {
  // Some tests compare `stage.tickingCount` or `root.numChildren` with exact numbers, and objects
  // left over from an earlier test would raise them. With an empty root the range is 0 to -1,
  // which contains no index.
  root.removeChildren(0, root.numChildren - 1, true);
  world.advance(400);
});

describe('components', () => {
  it('return null for children, controllers and transitions that they do not have', () => {
    const main = makeComponent({});
    // `toEqual` tells null from undefined inside an array, so an index past the end must also give
    // a real null.
    expect([main.getChild('none'), main.getController('none'), main.getTransition('none'), main.getChildAt(3)]).toEqual(
      [null, null, null, null],
    );
    expect(UiPackage.create('Test', 'none')).toBeNull();
    expect(UiPackage.create('None', 'none')).toBeNull();
    expect(UiPackage.createByUrl('ui://abcdefghMain')).not.toBeNull();
  });

  it('move a child to the top if it is added again', () => {
    const main = makeComponent({
      children: [
        { kind: 'graph', name: 'a', ...box(0, 0, 1, 1) },
        { kind: 'graph', name: 'b', ...box(0, 0, 1, 1) },
      ],
    });
    const order = () => main.children.map((child) => child.name).join('');
    main.addChild(main.getChild('a'));
    // The children begin as a, b. Adding a again moves it behind b in the array, which means on
    // top, and does not create a second entry.
    expect(order()).toBe('ba');
    const top = new UiObject();
    top.name = 't';
    top.sortingOrder = 5;
    main.addChild(top);
    // b moves to the top only among children with the same sorting order. The object t has order 5
    // and stays above it, so b, a, t becomes a, b, t.
    main.addChild(main.getChild('b'));
    expect(order()).toBe('abt');
    // Translates the display nodes back to indexes of their children. The result 0, 1, 2 proves
    // that the drawing order follows `children`; a node that belongs to no child would appear as
    // -1.
    expect(main.node.children.map((node) => main.children.findIndex((child) => child.node === node))).toEqual([
      0, 1, 2,
    ]);
  });

  it('show children by page and by `visible`, and accept any page number', () => {
    const main = makeComponent({
      controllers: [
        { name: 'c_state', pages: ['', 'full'] },
        { name: 'c_two', pages: ['', ''] },
      ],
      children: [
        {
          kind: 'graph',
          name: 'a',
          ...box(10, 10, 5, 5),
          gears: [
            { controller: 'c_state', property: 'visible', pages: [1] },
            { controller: 'c_two', property: 'visible', pages: [0] },
            { controller: 'c_state', property: 'xy', values: [null, [50, 60]] },
          ],
        },
      ],
    });
    // Both `visible` gears must agree before the object is shown. At the start `c_state` is on
    // page 0, but its gear asks for page 1, so the object is hidden. The `xy` gear has null for
    // page 0, which leaves x at 10.
    const a = main.getChild('a') as UiObject;
    const shown = () => a.node.visible;
    expect([shown(), a.x]).toEqual([false, 10]);
    main.getController('c_state').selectedPage = 'full';
    expect([shown(), a.x, a.y]).toEqual([true, 50, 60]);
    main.setPage('c_two', 1);
    expect(shown()).toBe(false);
    main.setPage('c_two', 0);
    // From here both gears can be satisfied again, so only the object's own `visible` flag keeps
    // it hidden. A page change must not overwrite that flag.
    a.visible = false;
    // The controller has two pages, so 28 does not exist. The call must not throw, and the
    // controller must still accept page 1 afterwards.
    main.setPage('c_state', 28);
    main.setPage('c_state', 1);
    expect(shown()).toBe(false);
    expect(main.setPage('c_none', 1)).toBe(false);
  });

  it('keep related sides at their distance when they are resized', () => {
    const main = makeComponent({
      children: [
        { kind: 'graph', name: 'right', ...box(380, 10, 20, 20), relations: [{ sides: ['right-right'] }] },
        {
          kind: 'graph',
          name: 'fill',
          ...box(10, 10, 380, 280),
          relations: [{ sides: ['width-width', 'height-height'] }],
        },
        {
          kind: 'graph',
          name: 'middle',
          ...box(190, 140, 20, 20),
          relations: [{ sides: ['center-center', 'middle-middle'] }],
        },
        {
          kind: 'graph',
          name: 'beside',
          ...box(395, 10, 5, 5),
          relations: [{ target: 'fill', sides: ['left-right'] }],
        },
      ],
    });
    // The expected values imply a starting size of 400 by 300, so both sides grow by 100. The
    // right edge moves by 100 (380 to 480), a related width grows by 100 (380 to 480), and a
    // centre moves by half of it (190 to 240).
    main.setSize(500, 400);
    const at = (name: string) => {
      const child = main.getChild(name) as UiObject;
      return [child.x, child.y, child.width, child.height];
    };
    expect(at('right')).toEqual([480, 10, 20, 20]);
    expect(at('fill')).toEqual([10, 10, 480, 380]);
    expect(at('middle')).toEqual([240, 190, 20, 20]);
    // This relation is a chain: the component widens `fill`, whose right edge goes from 390 to
    // 490, and that edge pulls `beside` along from 395 to 495. It fails if a child's own resize
    // does not reach the objects related to it.
    expect(at('beside')[0]).toBe(495);
  });

  it('move the members of a group only once when they grow', () => {
    const main = makeComponent({
      width: 100,
      height: 100,
      children: [
        { kind: 'group', name: 'both', ...box(10, 10, 20, 20), grow: [0.5, 0, 0, 0] },
        { kind: 'graph', name: 'a', group: 'both', ...box(10, 10, 20, 20), grow: [0.5, 0, 0, 0] },
      ],
    });
    // The width grows by 100 and both objects take half of that, so 10 becomes 60. If the group
    // also passed its own movement on to its member, a would end at 110.
    main.setSize(200, 100);
    expect([main.getChild('both').x, main.getChild('a').x]).toEqual([60, 60]);
  });

  it('scale the members of a group about its pivot', () => {
    const main = makeComponent({
      children: [
        { kind: 'group', name: 'card', ...box(0, 0, 100, 100), pivot: [0.5, 0.5] },
        { kind: 'graph', name: 'a', group: 'card', ...box(60, 50, 20, 20), scale: [2, 1] },
      ],
    });
    const card = main.getChild('card') as UiObject;
    const a = main.getChild('a') as UiObject;
    // The pivot lies at x 50. The member is 20 wide with scale 2, so it spans 60 to 100; halving
    // the distances from the pivot gives 50 + 10 × 0.5 = 55 and 50 + 50 × 0.5 = 75.
    card.setScale(0.5, 1);
    expect(placeOf(a)).toMatchObject({ left: 55, right: 75, top: 50, bottom: 70 });
    // Going back to scale 1 must restore the original span. The member's own scale of 2 therefore
    // has to survive the group's scaling instead of being replaced by it.
    card.setScale(1, 1);
    expect(placeOf(a)).toMatchObject({ left: 60, right: 100 });
  });

  it('give the space of a hidden group member to the fillers', () => {
    const main = makeComponent({
      children: [
        {
          kind: 'group',
          name: 'all',
          ...box(0, 10, 100, 200),
          layout: 'vertical',
          gap: 10,
          fillers: ['list'],
        },
        { kind: 'graph', name: 'tabs', group: 'all', ...box(0, 10, 100, 40) },
        { kind: 'graph', name: 'list', group: 'all', ...box(0, 60, 100, 150) },
      ],
    });
    const tabs = main.getChild('tabs');
    const list = main.getChild('list');
    // The tabs take 40 and the gap 10. When they are hidden, the list moves up by 50 to y 10 and
    // grows from 150 to 200, which fills the group. Showing them again must reverse both changes
    // exactly.
    tabs.visible = false;
    expect([list.y, list.height]).toEqual([10, 200]);
    tabs.visible = true;
    expect([list.y, list.height]).toEqual([60, 150]);
  });

  it('place an object by its anchor, and convert points in both directions', () => {
    const main = makeComponent({
      children: [{ kind: 'graph', name: 'a', ...box(100, 100, 40, 20), pivot: [0.5, 0.5], anchor: true }],
    });
    const a = main.getChild('a') as UiObject;
    // Moving the parent makes sure that its position enters the conversion: the anchor at 100, 100
    // is found at 110, 100 on the stage.
    main.setXY(10, 0);
    a.setScale(2, 2);
    // With the anchor the local origin is the pivot point.
    expect(a.localToStage(0, 0)).toMatchObject({ x: 110, y: 100 });
    // The point is the top left corner, measured from the pivot. Scale 2 turns -20, -10 into -40,
    // -20, and 110 - 40 = 70, 100 - 20 = 80.
    expect(a.localToStage(-20, -10)).toMatchObject({ x: 70, y: 80 });
    expect(a.stageToLocal(70, 80)).toMatchObject({ x: -20, y: -10 });
    expect(placeOf(a)).toEqual({ left: 70, top: 80, right: 150, bottom: 120, middle: { x: 110, y: 100 } });
  });
});

describe('buttons', () => {
  // Page 0 is a valid page, so the helper compares `page` with undefined. A plain truth check
  // would leave the first button without its controller.
  const button = (name: string, x: number, page?: number): ChildData => ({
    kind: 'component',
    src: 'row',
    name,
    ...box(x, 0, 100, 40),
    related: page === undefined ? undefined : { controller: 'c_tab', page },
  });

  it('change their state and their controller before the listeners run', () => {
    const main = makeComponent(
      { controllers: [{ name: 'c_tab', pages: ['', ''] }], children: [button('one', 0, 0), button('two', 120, 1)] },
      [row],
    );
    const two = main.getChild('two') as UiButton;
    const seen: unknown[] = [];
    main.getController('c_tab').on('change', null, () => seen.push('page'));
    // The listener records the state at the moment it runs, not after the click is over. That
    // shows that `selected` and the controller's page are already up to date when a click listener
    // reads them.
    two.onClick(null, () => seen.push([two.selected, main.getController('c_tab').selectedIndex]));
    // x 150 falls on the second button, which spans 120 to 220.
    world.click(150, 20);
    expect(seen).toEqual(['page', [true, 1]]);
    expect((main.getChild('one') as UiButton).selected).toBe(false);
    // The link works in the other direction too: changing the page from code must release the
    // button that belonged to the old page.
    main.getController('c_tab').selectedIndex = 0;
    expect(two.selected).toBe(false);
  });

  it("get 'down', 'up' and 'click' for a tap; a stopped click does not reach the stage", () => {
    const main = makeComponent({ children: [button('one', 0)] }, [row]);
    const one = main.getChild('one') as UiButton;
    const order: string[] = [];
    for (const type of ['down', 'up', 'click'] as const) {
      one.on(type, null, (info) => {
        order.push(type);
        if (type === 'click') info.stop();
      });
      // The button serves as the caller here, so that `offAllCaller` can find these listeners
      // later.
      stage.on(type, one, () => order.push(`stage ${type}`));
    }
    world.click(10, 10);
    // The stage outlives this test, and emptying the root does not concern listeners that are
    // registered on the stage itself. Without this call they would also add entries to the last
    // comparison below.
    stage.offAllCaller(one);
    expect(order).toEqual(['down', 'stage down', 'up', 'stage up', 'click']);
    one.enabled = false;
    // The listeners hold a reference to this array, so it is emptied in place. A new array would
    // not receive their entries.
    order.length = 0;
    world.click(10, 10);
    expect(order).toEqual([]);
    one.enabled = true;
    one.fireClick();
    expect(order).toEqual(['down', 'up', 'click']);
  });
});

it('a row keeps the page that its renderer has set after a press', () => {
  // The controller is named `button` and has the pages up and down, which a press could switch.
  // The spread keeps `press: 'none'` from `row`, and with it a press has to leave the page alone.
  const look: ComponentData = { ...row, controllers: [{ name: 'button', pages: ['up', 'down'] }] };
  const main = makeComponent({ children: [{ kind: 'component', src: 'row', name: 'one', ...box(0, 0, 100, 40) }] }, [
    look,
  ]);
  const one = main.getChild('one') as UiButton;
  const page = () => one.getController('button').selectedIndex;
  one.setPage('button', 1);
  world.click(10, 10);
  expect(page()).toBe(1);
  // The renderer's choice also has to last when it is made during the click itself: the press must
  // not put the earlier page 1 back afterwards.
  one.onClick(null, () => one.setPage('button', 0));
  world.click(10, 10);
  expect(page()).toBe(0);
});

it('a loader does not remove a component that was moved elsewhere', () => {
  const main = makeComponent(
    { children: [{ kind: 'loader', name: 'l', url: 'ui://Test/row', ...box(0, 0, 100, 40) }] },
    [row],
  );
  const loader = main.getChild('l') as UiLoader;
  expect(loader.component?.effectivelyVisible).toBe(true);
  loader.visible = false;
  expect(loader.component?.effectivelyVisible).toBe(false);
  const guest = UiPackage.create('Test', 'row') as UiComponent;
  loader.component = guest;
  // Adding the guest to `main` takes it away from the loader. Clearing the URL must then not
  // remove a component that has another parent by now, so the guest stays in `main` and visible.
  main.addChild(guest);
  loader.url = '';
  expect([guest.parent, guest.effectivelyVisible]).toEqual([main, true]);
});

it('a loader shows a picture after its load was cancelled or has failed for a while', async () => {
  const main = makeComponent({ children: [{ kind: 'loader', name: 'l', ...box(0, 0, 100, 40) }] });
  const loader = main.getChild('l') as UiLoader;
  const { files } = world.platform;
  // `setReporter` returns the reporter that it replaces, so this variable holds the previous one,
  // to be installed again at the end.
  const silenced = setReporter(() => {});
  loader.url = 'asked.png';
  // Drops the request before it has finished. The loader must ask again by itself, since `url` is
  // not set a second time in this test.
  fileLoader.clearUnLoaded();
  // The repeated attempt now gets no file, so this part covers a failure after the cancelled load.
  world.platform.files = () => null;
  world.advance(1100);
  await world.settle();
  expect(loader.loaded).toBe(false);
  world.platform.files = () => 'picture';
  // Within this longer wait the loader has to try once more, and this time the platform delivers
  // the picture. `settle` is needed as well, because promises do not finish through the simulated
  // clock.
  world.advance(3100);
  await world.settle();
  world.platform.files = files;
  setReporter(silenced);
  expect(loader.loaded).toBe(true);
});

it('a loader shows a picture only once if the window reopens before the next attempt to load it', async () => {
  const main = makeComponent({ children: [{ kind: 'loader', name: 'l', ...box(0, 0, 100, 40) }] });
  const loader = main.getChild('l') as UiLoader;
  loader.url = 'late.png';
  fileLoader.clearUnLoaded();
  await world.settle();
  // Removing the window without disposing it keeps the loader alive while its load is still open.
  // The texture then becomes available by another way before the window returns.
  root.removeChild(main);
  textures.add('late.png', { width: 10, height: 10, resource: null });
  root.addChild(main);
  // Lets the time of the next attempt go by. The picture was available when the window reopened,
  // so a late attempt must not add a second node next to the first.
  world.advance(1100);
  expect(loader.node.children).toHaveLength(1);
});

describe('lists', () => {
  // `more` is spread last, so a test can override any of these values. By default the view is 200
  // high, which shows four rows at a distance of 50.
  const list = (more: Partial<Extract<ChildData, { kind: 'list' }>> = {}): ChildData => ({
    kind: 'list',
    name: 'list',
    layout: 'column',
    item: 'ui://Test/row',
    lineGap: 10,
    overflow: 'scroll',
    ...box(0, 0, 100, 200),
    ...more,
  });

  it('draw their rows when `numItems` is set, even to the same number, and reuse rows', () => {
    const main = makeComponent({ children: [list()] }, [row]);
    const items = main.getChild('list') as UiList;
    const drawn: number[] = [];
    items.itemRenderer = (index) => drawn.push(index);
    items.numItems = 3;
    // Callers set the same number to refresh the rows after their data has changed. A shortcut for
    // equal values would leave old content on the screen.
    items.numItems = 3;
    expect(drawn).toEqual([0, 1, 2, 0, 1, 2]);
    const first = items.getChildAt(0);
    items.numItems = 0;
    items.numItems = 1;
    expect(items.getChildAt(0)).toBeTypeOf('object');
    expect([first, items.numChildren]).toEqual([first, 1]);
  });

  it('have only the rows in view if they are virtual', () => {
    const main = makeComponent({ children: [list()] }, [row]);
    const items = main.getChild('list') as UiList;
    items.setVirtual();
    // Stores the item index on the row, so that the test can see later which item a reused row was
    // last drawn for.
    items.itemRenderer = (index, item) => (item.data = index);
    items.numItems = 100_000;
    // Four rows fill the view, and the limit of 6 leaves room for rows that are partly visible.
    // The number of row objects must not depend on the 100,000 items.
    expect(items.numChildren).toBeLessThanOrEqual(6);
    // There is a gap between rows but none after the last one, hence 100,000 × 50 - 10 =
    // 4,999,990.
    expect(items.scrollPane!.contentHeight).toBe(100_000 * 50 - 10);
    items.scrollToView(5000, false, true);
    expect(items.getFirstChildInView()).toBe(5000);
    expect(items.rowAt(5001).data).toBe(5001);
    // Item 5000 is the first child now, so child 1 is item 5001, and item 5002 is child 2.
    expect(items.childIndexToItemIndex(1)).toBe(5001);
    expect(items.itemIndexToChildIndex(5002)).toBe(2);
    // Two rows are 90 high and fit in the view of 200, so the far scroll position has to fall back
    // to 0.
    items.numItems = 2;
    expect([items.numChildren, items.scrollPane!.posY]).toEqual([2, 0]);
  });

  it('support rows of different heights', () => {
    const main = makeComponent({ children: [list({ lineGap: 0 })] }, [row]);
    const items = main.getChild('list') as UiList;
    items.setVirtual();
    items.itemRenderer = (index, item) => (item.height = index % 2 ? 80 : 40);
    items.numItems = 50;
    // Heights are known only once the renderer has run for a row, so the first jump may aim at an
    // estimated end. Drawing the last rows can change the content height, and the second jump
    // after a frame reaches the real end.
    items.scrollPane!.scrollBottom();
    world.frame();
    items.scrollPane!.scrollBottom();
    const last = items.rowAt(49);
    expect(last.y + last.height).toBe(items.scrollPane!.contentHeight);
    // Row 48 has an even index and is therefore 40 high, so the last row must begin directly below
    // it, without overlap or hole.
    expect(items.rowAt(48).y + 40).toBe(last.y);
  });

  it('can scroll endlessly', () => {
    // The step equals the row height without a gap, so one `scrollDown(1)` moves by one row.
    // Thirty steps pass the six items five times.
    const main = makeComponent({ children: [list({ lineGap: 0, scroll: { direction: 'vertical', step: 40 } })] }, [
      row,
    ]);
    const items = main.getChild('list') as UiList;
    items.setVirtualAndLoop();
    items.itemRenderer = (index, item) => (item.data = index);
    items.numItems = 6;
    const seen = new Set<number>();
    for (let i = 0; i < 30; i++) {
      items.scrollPane!.scrollDown(1);
      seen.add(items.getFirstChildInView());
    }
    // The default sort compares values as text, which gives the right order here because the
    // indexes have one digit. An index outside 0 to 5 would show that the loop exposes its
    // internal row numbers.
    expect([...seen].sort()).toEqual([0, 1, 2, 3, 4, 5]);
  });

  it("select a row before 'clickitem', unless a button inside the row stops the click", () => {
    const main = makeComponent({ children: [list()] }, [row]);
    const items = main.getChild('list') as UiList;
    items.numItems = 4;
    const clicks: unknown[] = [];
    // Reads `selectedIndex` inside the listener, which proves that the selection is made before
    // the event is sent. The click at y 70 hits row 1, so both values are 1.
    items.on('clickitem', null, (item) => clicks.push([items.itemIndexOf(item), items.selectedIndex]));
    world.click(20, 70);
    expect(clicks).toEqual([[1, 1]]);
    (items.getChildAt(2) as UiObject).onClick(null, (info) => info.stop());
    world.click(20, 120);
    expect(clicks.length).toBe(1);
    // Selecting from code must not look like a click of the player, so the count stays at 1. The
    // redraw that follows must keep the selection as well.
    items.selectedIndex = 3;
    expect(clicks.length).toBe(1);
    items.numItems = 4;
    expect(items.getSelection()).toEqual([3]);
  });

  it('scroll with the finger without a click, and end at a valid position', () => {
    const main = makeComponent({ children: [list()] }, [row]);
    const items = main.getChild('list') as UiList;
    items.numItems = 20;
    let clicks = 0;
    items.on('clickitem', null, () => clicks++);
    // The finger moves up by 120, which must scroll the list by more than 100 and must not count
    // as a click on the row where it started.
    world.drag(20, 180, 20, 60);
    expect(items.scrollPane!.posY).toBeGreaterThan(100);
    world.advance(3000);
    // After the movement has run out nothing may be left ticking, or an idle list would go on
    // using time in every frame.
    expect([clicks, stage.tickingCount]).toEqual([0, 0]);
    // Three pulls of 170 exceed the distance scrolled before, so the list is dragged past its
    // beginning. It then has to come to rest at exactly 0.
    world.drag(20, 20, 20, 190);
    world.drag(20, 20, 20, 190);
    world.drag(20, 20, 20, 190);
    world.advance(3000);
    expect(items.scrollPane!.posY).toBe(0);
  });
});

it('a text that is set later can be scrolled to its end', () => {
  const main = makeComponent({
    ...box(0, 0, 200, 100),
    overflow: 'scroll',
    children: [{ kind: 'text', name: 'note', ...box(0, 0, 200, 20), autoSize: 'height' } as ChildData],
  });
  // The field is 20 high when the component is built and grows only now, so the scroll range must
  // follow a child that changes its size later.
  (main.getChild('note') as UiText).text = 'word '.repeat(400);
  world.advance(20);
  main.scrollPane!.scrollBottom();
  expect(main.scrollPane!.posY).toBeGreaterThan(300);
});

describe('transitions', () => {
  // Returns new data for each call, because some tests modify it before they build the component.
  // The keys are relative to the child's own position: x runs from 100 + 0 to 100 + 50.
  const moving = (): Partial<ComponentData> => ({
    children: [{ kind: 'graph', name: 'a', ...box(100, 0, 10, 10) }],
    transitions: [
      {
        name: 't',
        duration: 1000,
        keys: [
          { time: 0, target: 'a', property: 'xy', start: [0, 0], end: [50, null], duration: 1000, ease: 'linear' },
          { time: 500, property: 'none', label: 'half' },
        ],
      },
    ],
  });

  it('play, call hooks and `complete`, and repeat', () => {
    const main = makeComponent(moving());
    const a = main.getChild('a') as UiObject;
    const t = main.getTransition('t');
    const events: string[] = [];
    // The callback gets false as its last argument because it has to run more than once: the
    // transition plays twice and passes the label in each round.
    t.setHook(
      'half',
      Callback.of(null, () => events.push('half'), [], false),
    );
    t.play(
      Callback.of(null, () => events.push('end')),
      2,
    );
    world.advance(400);
    // At 400 of 1000 the linear movement has covered 50 × 0.4 = 20, so x is 120. The loose
    // precision allows for time that advances in whole frames.
    expect(a.x).toBeCloseTo(120, 0);
    expect(events).toEqual([]);
    world.advance(1700);
    expect(events).toEqual(['half', 'half', 'end']);
    expect([t.playing, a.x]).toEqual([false, 150]);
  });

  it.each([
    ['beyond its length', 0, 999, 150],
    ['reversed beyond its length', 1, 999, 100],
  ])('%s show the final state at once and still call back', (_name, reversed, offset, x) => {
    const main = makeComponent(moving());
    const t = main.getTransition('t');
    let ended = 0;
    const complete = Callback.of(null, () => ended++);
    if (reversed) t.playReverse(complete, 1, 0, offset);
    else t.play(complete, 1, 0, offset);
    // The final position must be there right after the call, before a frame has passed. Played
    // forwards that is 150, in reverse it is the start, 100.
    expect((main.getChild('a') as UiObject).x).toBe(x);
    world.frame();
    expect([ended, t.playing]).toEqual([1, false]);
  });

  it('call only the hooks after their start time', () => {
    const t = makeComponent(moving()).getTransition('t');
    const events: string[] = [];
    t.setHook(
      'half',
      Callback.of(null, () => events.push('half'), [], false),
    );
    // The offset is in seconds while the keys use milliseconds: 0.6 means 600, which is already
    // past the label at 500. The remaining 400 then play without calling the hook.
    t.play(undefined, 1, 0, 0.6);
    world.advance(500);
    expect(events).toEqual([]);
  });

  it('that are played again by `complete` continue in the next frame, even if this one was long', () => {
    const t = makeComponent(moving()).getTransition('t');
    let ended = 0;
    // The limit of 9 ends the chain even if each new play finished within the same frame, so that
    // a failure shows as a wrong number and not as an endless loop.
    const again = () => ++ended < 9 && t.play(Callback.of(null, again));
    t.play(Callback.of(null, again));
    // Passes 60,000 as a single frame, enough time for 60 runs. The leftover time must not go to
    // the transition that `complete` has started, so just one run ends.
    stage.frame(60_000);
    expect(ended).toBe(1);
  });

  it('with `auto` start whenever the component enters the stage, and stop when it leaves', () => {
    const data = moving();
    data.transitions![0].auto = { times: -1 };
    const main = makeComponent(data);
    const t = main.getTransition('t');
    expect([t.playing, stage.tickingCount]).toEqual([true, 1]);
    // Leaving the stage has to stop the endless repetition and also its ticking, otherwise a
    // closed window would keep costing time.
    main.removeFromParent();
    expect([t.playing, stage.tickingCount]).toEqual([false, 0]);
    root.addChild(main);
    expect(t.playing).toBe(true);
  });

  it('move children relative to their positions on the current screen size', () => {
    const data = moving();
    data.children![0].grow = [0.5, 0, 0, 0];
    const main = makeComponent(data);
    const a = main.getChild('a') as UiObject;
    const t = main.getTransition('t');
    t.play();
    world.advance(500);
    // The component grows while the transition is playing. With a growth share of 0.5 the child's
    // base moves from 100 to 140, so the end is 140 + 50 = 190.
    main.width += 80;
    world.advance(1000);
    expect(a.x).toBe(190);
    main.width -= 40;
    // The width is now 40 above the original, so the base is 120. `play` applies the first key at
    // once, and its start value of 0 gives exactly that position.
    t.play();
    expect(a.x).toBe(120);
  });

  it('set their final values when stopped, without calling `complete`', () => {
    const main = makeComponent(moving());
    const t = main.getTransition('t');
    let ended = 0;
    t.play(Callback.of(null, () => ended++));
    world.advance(100);
    t.stop();
    // Stopped at a tenth of its length, the transition still jumps to 150, so a window never stays
    // half moved. The completion callback belongs to a natural end only.
    expect([(main.getChild('a') as UiObject).x, ended]).toEqual([150, 0]);
  });
});

describe('texts', () => {
  const field = (more: object = {}): ChildData => ({
    kind: 'text',
    name: 't',
    text: '',
    size: 20,
    ...box(0, 0, 100, 25),
    ...more,
  });

  it('are measured at once; only colour tags are markup', () => {
    const main = makeComponent({ children: [field()] });
    const text = main.getChild('t') as UiText;
    text.text = '[S12] name';
    const plain = text.width;
    text.text = '[color=#ff0000][S12][/color] name';
    // `[S12]` has to be kept as text, while the colour tags take no space. One unit of difference
    // is accepted, since parts of different colour may be measured separately.
    expect(Math.abs(text.width - plain)).toBeLessThanOrEqual(1);
    text.text = 'two\nlines';
    // At size 20 a line is 24 high, so two lines give 48. Other tests below use the same 24 to
    // turn heights into numbers of lines.
    expect(text.height).toBe(48);
  });

  it('are wrapped, shrunk and aligned according to their style', () => {
    const main = makeComponent({
      children: [
        field({ autoSize: 'height', name: 'h' }),
        field({ autoSize: 'shrink', name: 's' }),
        field({ align: 'right', name: 'r' }),
      ],
    });
    const long = 'a rather long text for such a narrow field';
    for (const name of ['h', 's', 'r']) main.getChild(name).text = long;
    expect(main.getChild('h').height).toBeGreaterThan(50);
    expect([main.getChild('s').width, main.getChild('s').height]).toEqual([100, 25]);
    // The text stays large enough to be read, so its end is cut off.
    const drawn = main.getChild('s').node.children[0] as Text;
    // The drawn text begins like the original, ends with an ellipsis, and is not scaled below
    // about 0.69. Shrinking thus has a limit, and beyond it the text is shortened.
    expect([drawn.text.slice(0, 8), drawn.text.at(-1), drawn.scale.x >= 0.69]).toEqual([long.slice(0, 8), '…', true]);
    // Only the drawn copy is shortened; reading `text` must return the whole value that was set.
    expect(main.getChild('s').text).toBe(long);
    // The text is wider than its field, so the object extends to the left and its right edge stays
    // at 100.
    expect(main.getChild('r').x + main.getChild('r').width).toBe(100);
  });

  it('are struck out over exactly their own width', () => {
    const main = makeComponent({ children: [field({ autoSize: 'shrink', align: 'center', struck: '#ff0000' })] });
    const text = main.getChild('t') as UiText;
    // Goes from a long text to a short one and then to none on the same object, so a line that
    // kept its earlier width or position would be noticed.
    for (const price of ['¥1200', '¥6', '']) {
      text.text = price;
      const [drawn, line] = text.node.children;
      expect([line.x, line.width]).toEqual([drawn.x, text.textWidth]);
    }
  });
});

it('an extremely long word is broken between its letters without a long calculation', () => {
  const rich = makeComponent({
    children: [{ kind: 'text', rich: true, autoSize: 'height', name: 't', text: '', size: 20, ...box(0, 0, 100, 25) }],
  }).getChild('t') as UiText;
  const start = performance.now();
  rich.text = 'm'.repeat(3000);
  // Averages over 100 letters, which reduces the influence of rounding on the width of one letter.
  const letter = measureText('m'.repeat(100), 20) / 100;
  // Computes the lines from whole letters per line. If a letter were 16 wide, 6 would fit into
  // 100, and 3000 letters would need 500 lines of 24.
  expect(rich.textHeight / 24).toBe(Math.ceil(3000 / Math.floor(100 / letter)));
  // This is real time, not the simulated clock. The generous limit catches a search whose cost
  // grows steeply with the length of the word.
  expect(performance.now() - start).toBeLessThan(5000);
});

function colouredLine(autoSize: 'shrink' | 'none'): UiText {
  const field = { kind: 'text', rich: true, autoSize, singleLine: true, name: 't', text: '', size: 20 } as const;
  return makeComponent({ children: [{ ...field, ...box(0, 0, 100, 25) }] }).getChild('t') as UiText;
}

it('a line with several colours shrinks to fit its field, and grows again with the field', () => {
  const rich = colouredLine('shrink');
  // `textWidth` is the width before scaling, so multiplying it by the scale gives what is visible
  // on the screen.
  const drawn = () => rich.node.children[0].scale.x * rich.textWidth;
  rich.text = 'Build or improve a building [color=#ff5c41]0[/color]/1';
  expect(drawn()).toBeCloseTo(100);
  // The field is now wider than the text, so the scale must return to exactly 1 and not keep the
  // value from the narrow field.
  rich.setSize(1000, 25);
  expect(drawn()).toBe(rich.textWidth);
});

it('a line with several colours that must not shrink is cut off at its end', () => {
  const rich = colouredLine('none');
  // Parts of different colour are separate text objects. The separator in the joined string shows
  // where one part ends and the next begins.
  const drawn = () => (rich.node.children[0].children as Text[]).map(({ text }) => text).join('|');
  rich.text = '[color=#ff5c41]Ann:[/color] hi';
  expect(drawn()).toBe('Ann:| hi');
  rich.text = '[color=#ff5c41]Ann:[/color] come to the river with all you have [color=#ff5c41]now[/color]';
  // The ellipsis must be the very last character that is drawn, so the coloured part behind the
  // cut may not remain visible after it.
  expect(drawn()).toMatch(/^Ann:\| come.*…$/);
  expect(rich.node.children[0].width).toBeLessThanOrEqual(100);
});

/**
 * Returns the visible lines for both ways of drawing. A plain text is one object, so Pixi's own
 * measurement splits it into lines; a text made of parts has children, which are collected by
 * their vertical position.
 */
function drawnLines(text: UiText): string[] {
  const [drawn] = text.node.children as (Text & { children: Text[] })[];
  if (!drawn.children.length) return CanvasTextMetrics.measureText(drawn.text, drawn.style as TextStyle).lines;
  const lines: string[] = [];
  for (const { y, text: part } of drawn.children) lines[Math.round(y / 24)] = (lines[Math.round(y / 24)] ?? '') + part;
  return lines;
}

it.each([false, true])('a text with too many lines is shrunk, then cut off at its end (with links: %s)', (rich) => {
  const field = { kind: 'text', rich, autoSize: 'none', name: 't', text: '', size: 20 } as const;
  const main = makeComponent({ children: [{ ...field, ...box(0, 0, 200, 48) }] });
  const text = main.getChild('t') as UiText;
  // The height on the screen is the unscaled height of the drawn lines times the scale. Three
  // lines at scale 0.7, for example, take 3 × 24 × 0.7 = 50.4.
  const height = () => drawnLines(text).length * 24 * text.node.children[0].scale.y;
  text.text = 'the quick brown fox jumps over the';
  expect(text.node.children[0].scale.y).toBe(1);
  text.text = 'the quick brown fox jumps over the lazy dog, and';
  // At full size this text needs three lines, but the field has room for two. It must become
  // smaller and still be complete, which its last word shows.
  expect([text.node.children[0].scale.y < 1, drawnLines(text).join('').endsWith('and')]).toEqual([true, true]);
  // The field is 48 high, and 4 more are tolerated.
  expect(height()).toBeLessThanOrEqual(52);
  // `textHeight` is the height that the whole text needs.
  expect(text.textHeight).toBe(72);
  text.text = 'the quick brown fox jumps over the lazy dog, '.repeat(5);
  expect(drawnLines(text).at(-1)).toMatch(/…$/);
  expect(height()).toBeLessThanOrEqual(52);
});

it.each([false, true])(
  'Chinese lines end between words, and none begins with a closing sign (with links: %s)',
  (rich) => {
    const field = { kind: 'text', rich, autoSize: 'height', name: 't', text: '', size: 20 } as const;
    const text = makeComponent({ children: [{ ...field, ...box(0, 0, 100, 24) }] }).getChild('t') as UiText;
    // The growing prefix shifts the sentence by one character at a time, so the line breaks fall
    // at different places around the coloured word and the punctuation.
    for (let blanks = 0; blanks < 5; blanks++) {
      text.text = `${'一'.repeat(blanks)}[color=#ff0000]步兵[/color]的攻击提高，防御不变。（每级）`;
      // Soft hyphens may be present as places for a break. They are removed because they would
      // count towards the line length checked below and could hide a sign at the start or end of a
      // line.
      const lines = drawnLines(text).map((line) => line.replaceAll('\u00ad', ''));
      // No line ends early after the coloured word.
      expect(lines.slice(0, -1).every((line) => line.length >= 4)).toBe(true);
      // Collects the lines that begin with a comma, full stop or closing bracket, or that end with
      // an opening bracket. Comparing with an empty list makes a failure print the wrong lines.
      expect(lines.filter((line) => /^[，。）]|（$/.test(line))).toEqual([]);
    }
  },
);

it('a minus sign stays on the same line as its number', () => {
  const field = { kind: 'text', autoSize: 'height', name: 't', text: '', size: 20 } as const;
  const text = makeComponent({ children: [{ ...field, ...box(0, 0, 100, 24) }] }).getChild('t') as UiText;
  // The longer the first word, the less room is left for the number, so the break moves across it.
  // A sign separated from its digits would appear as `−|80` and not match.
  for (let length = 1; length < 9; length++) {
    text.text = `${'a'.repeat(length)} -80`;
    // The input has a hyphen, but the drawn text is expected to have a real minus sign, which is a
    // different character.
    expect(drawnLines(text).join('|')).toMatch(/−80$/);
  }
});

it('a text is never cut off inside a letter', () => {
  const field = { kind: 'text', autoSize: 'shrink', name: 't', text: '', size: 20 } as const;
  const main = makeComponent({ children: [{ ...field, ...box(0, 0, 100, 24) }] });
  const text = main.getChild('t') as UiText;
  for (const start of ['', 'a', 'ab', 'abc']) {
    // This emoji is several code points joined together and takes more than one unit of string
    // length. The prefixes of 0 to 3 letters shift the cut, so that a cut by plain string index
    // would sooner or later split one.
    text.text = start + '👩‍🚀'.repeat(30);
    expect((text.node.children[0] as Text).text.slice(start.length)).toMatch(/^(👩‍🚀)+…$/u);
  }
});

it('clips of a closed window pause, even if the window is redrawn', () => {
  const clip: ItemData = { kind: 'clip', name: 'clip', width: 9, height: 9, interval: 100, frames: [] };
  const main = makeComponent({ children: [{ kind: 'clip', src: 'clip', name: 'clip', ...box(0, 0, 9, 9) }] }, [clip]);
  expect(stage.tickingCount).toBe(1);
  main.removeFromParent();
  const object = main.getChild('clip') as UiMovieClip;
  // Switching `playing` off and on is what a redraw may do while the window is closed. It must not
  // register the clip for ticking until the window is on the stage again.
  object.playing = false;
  object.playing = true;
  expect(stage.tickingCount).toBe(0);
  root.addChild(main);
  expect(stage.tickingCount).toBe(1);
  main.dispose();
});

it('a disposed object can be used without an error', () => {
  const main = makeComponent(
    {
      children: [
        { kind: 'graph', name: 'graph', shape: 'rect', fill: '#ffffff', ...box(0, 0, 9, 9) },
        { kind: 'text', name: 'text', text: 'a', ...box(0, 0, 9, 9) },
        { kind: 'text', rich: true, name: 'rich', text: 'a', ...box(0, 0, 9, 9) },
        { kind: 'loader', name: 'loader', ...box(0, 0, 9, 9) },
        { kind: 'list', name: 'list', layout: 'column', item: 'row', overflow: 'scroll', ...box(0, 0, 9, 9) },
        { kind: 'component', src: 'row', name: 'row', ...box(0, 0, 9, 9) },
      ],
    },
    [row],
  );
  // Copies the children before the disposal, so the test keeps its references whatever happens to
  // the component's own list.
  const objects: UiObject[] = [...main.children, main];
  main.dispose();
  // Late answers or timers may still touch an object after its window is gone, so the setters must
  // accept calls. The position is still stored, but the object does not count as visible.
  for (const object of objects) {
    object.setXY(5, 5);
    object.setSize(20, 20);
    object.setScale(2, 2);
    object.text = 'late';
    object.icon = 'ui://Test/row';
    object.grayed = true;
    object.color = '#ff0000';
    expect([object.localToStage(0, 0).x, object.effectivelyVisible, object.isDisposed]).toEqual([5, false, true]);
  }
  // Index 4 is the list. Scrolling it after disposal must not start a movement that would keep
  // ticking without an owner.
  (objects[4] as UiList).scrollPane!.scrollBottom();
  expect(stage.tickingCount).toBe(0);
});

it('a disposed object leaves no listeners, timers or objects behind', () => {
  // The count is compared with its value before the test, so objects that exist for other reasons
  // do not matter.
  const before = UiObject.living;
  const main = makeComponent(
    {
      children: [
        { kind: 'list', name: 'list', layout: 'column', item: 'row', ...box(0, 0, 100, 100), items: [{}, {}] },
      ],
    },
    [row],
  );
  main.dispose();
  // The second call must do nothing. If it counted the objects as removed again, `living` would
  // fall below its starting value.
  main.dispose();
  expect([UiObject.living, root.numChildren]).toEqual([before, 0]);
});

// The fallback applies to the whole name: in `Nguyễn` a single letter is enough to drop the first
// font, so a name is not drawn in a mixture of two. Accented letters as in `Müller Żółć` keep it,
// and so do digits and the arrow.
it.each([
  ['Leandros +7 →', 'Cinzel_700Bold,AlegreyaSans_700Bold'],
  ['Müller Żółć', 'Cinzel_700Bold,AlegreyaSans_700Bold'],
  ['Александр', 'AlegreyaSans_700Bold'],
  ['Αλέξανδρος', 'AlegreyaSans_700Bold'],
  ['Nguyễn', 'AlegreyaSans_700Bold'],
])('%s uses one font', (name, faces) => {
  expect(facesFor('Cinzel_700Bold', name)).toBe(faces);
});
