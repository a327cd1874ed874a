/*
 * Drives the pointer input of a headless stage and checks which nodes get clicks, which taps are
 * ignored, and how drags and pinches differ from taps. A test builds components, attaches
 * listeners and presses through `world.click`, or through `stage.input` directly when something
 * must happen between press and release. Simulated time and drawn frames both matter, because they
 * decide whether a tap that follows a change still counts. The tests share the imported `stage`,
 * so components are disposed of at the end; a leftover one could cover those of a later test.
 */
import { describe, expect, it, vi } from 'vitest';
import type { PointerInfo } from './Input';
import { stage } from './Stage';
import { listChild, makeComponent, rowItem } from './testing/component';
import { startHeadless } from './testing/headless';
import type { UiButton } from './ui/UiButton';
import type { UiList } from './ui/UiList';
import { root } from './ui/UiRoot';

// The three screens have the same proportions, so the stage is 1334 units wide on each of them and
// the same stage position must hit.
it.each([
  [667, 375],
  [1334, 750],
  [2668, 1500],
])('a press hits the object at its position on a screen of %i pixels', (width, height) => {
  const world = startHeadless(width, height);
  const component = makeComponent({ width: 100, height: 50 });
  component.setXY(900, 600);
  const clicked = vi.fn();
  component.onClick(null, clicked);
  world.click(950, 625);
  expect([stage.width, clicked.mock.calls.length]).toEqual([1334, 1]);
  // Half of the stage position, which is where the component's centre would be in page pixels on
  // the smallest screen. It misses the component, so the count stays at 1.
  world.click(475, 312);
  expect(clicked).toHaveBeenCalledOnce();
  component.dispose();
});

it('a tap clicks the object that it touched, even if it moves away; a drag or a tap on a hidden object does not', () => {
  startHeadless(1334, 750);
  const button = makeComponent({ width: 100, height: 50 });
  const clicked = vi.fn();
  button.onClick(null, clicked);
  // Presses the middle of the button, runs `meanwhile` before the release and returns the total
  // number of clicks so far. An unchanged total therefore means that the tap clicked nothing.
  const tap = (meanwhile: () => void, slip = 0) => {
    button.setXY(0, 0);
    stage.input.pointerDown(0, 50, 25);
    meanwhile();
    stage.input.pointerUp(0, 50 + slip, 25);
    return clicked.mock.calls.length;
  };
  expect(tap(() => button.setXY(300, 300))).toBe(1);
  // A slip of 200 makes this a drag, which clicks only a node that is under both the press and the
  // release. The button is at 300, 300 by then, and the release at 250, 25 misses it.
  expect(tap(() => button.setXY(300, 300), 200)).toBe(1);
  expect(tap(() => void (button.visible = false))).toBe(1);
  button.dispose();
});

it('finger movement is measured in page pixels: on a small phone a tap on a row does not scroll the list', () => {
  startHeadless(667, 375);
  const main = makeComponent({ children: [listChild()] }, [rowItem()]);
  const list = main.getChild('list') as UiList;
  const tapped = vi.fn();
  // `offAll` removes the listener of an earlier rendering, otherwise one tap on a row that was
  // rendered again could be counted twice.
  list.itemRenderer = (_: number, row: UiButton) => void row.offAll().onClick(null, tapped);
  list.numItems = 20;
  const slip = (pixels: number) => {
    stage.input.pointerDown(1, 50, 39);
    // One page pixel is two stage units on this screen. The limit of 10 page pixels is thus 20
    // units: a slip of 6 moves 12 units and is a tap, a slip of 12 moves 24 units and scrolls.
    stage.input.pointerMove(1, 50, 39 - pixels * 2);
    stage.input.pointerUp(1, 50, 39 - pixels * 2);
    return [tapped.mock.calls.length, list.scrollPane!.posY > 0];
  };
  expect([slip(6), slip(12)]).toEqual([
    [1, false],
    [1, true],
  ]);
  main.dispose();
});

it('a tap beside a small button clicks it, unless another node is nearer or covers it, or it appeared during the tap', () => {
  startHeadless(1334, 750);
  const row = makeComponent({ width: 600, height: 80 });
  const small = makeComponent({ width: 30, height: 30 });
  const cover = makeComponent({ width: 60, height: 60 });
  // The small button spans x from 500 to 530, and y = 40 is its middle. Taps at 490 and 540 miss
  // it by 10 units and still click it; the one at 560 misses by 30 and goes to the row.
  row.addChild(small).setXY(500, 25);
  row.addChild(cover).setXY(485, 10);
  cover.visible = false;
  const clicked: string[] = [];
  row.onClick(null, () => clicked.push('row'));
  // Without `stop`, the click would go on to the row, and a single tap would add two entries.
  small.onClick(null, (info: PointerInfo) => (info.stop(), clicked.push('small')));
  const tap = (x: number) => {
    stage.input.pointerDown(0, x, 40);
    stage.input.pointerUp(0, x, 40);
    return clicked.pop();
  };
  expect([490, 515, 540, 560, 300].map(tap)).toEqual(['small', 'small', 'small', 'row', 'row']);
  cover.visible = true;
  // The cover spans x from 485 to 545, so it is now under the finger. It has no click listener of
  // its own, and the click passes on to its parent, the row.
  expect(tap(490)).toBe('row');
  const window = makeComponent({ width: 600, height: 80 });
  window.visible = false;
  window.addChild(small).setXY(500, 25);
  // The window is still hidden, so the press lands on the row's nodes. When it appears before the
  // release, the small button in it is beside the finger but was not there at the press.
  stage.input.pointerDown(0, 490, 40);
  window.visible = true;
  stage.input.pointerUp(0, 490, 40);
  expect(clicked).toEqual(['row']);
  window.dispose();
  row.dispose();
});

it.each(['down', 'up'] as const)('a tap on a notice that closes on "%s" clicks no small button below it', (type) => {
  const world = startHeadless(1334, 750);
  const land = makeComponent({ width: 600, height: 80 });
  const small = makeComponent({ width: 30, height: 30 });
  land.addChild(small).setXY(500, 25);
  const notice = makeComponent({ width: 600, height: 80 });
  const clicked = vi.fn();
  small.onClick(null, clicked);
  // With 'down' the notice is gone before the release is examined; with 'up' it goes after the
  // nodes under the finger were collected, so the check whether it is still on the stage has to be
  // made again before the click.
  notice.on(type, null, () => notice.removeFromParent());
  world.click(490, 40);
  expect([notice.parent, clicked.mock.calls.length]).toEqual([null, 0]);
  // Long enough that the next tap is not ignored as one that follows a closing. It then shows that
  // the small button does take a tap 10 units beside it.
  world.advance(400);
  world.click(490, 40);
  expect(clicked).toHaveBeenCalledOnce();
  for (const one of [land, notice]) one.dispose();
});

describe('the second tap', () => {
  const button = (x = 0) => {
    const made = makeComponent({ width: 100, height: 50 });
    made.setXY(x, 0);
    return made;
  };

  // After the title come the total wait in ms, the shift of the last tap, the expected clicks and
  // the ms between frames. A wait of 350 ms is enough with frames every 16 ms but not with a frame
  // after 350 ms, so the time since the closing alone does not decide.
  it.each([
    ['is ignored too soon after a window has closed', 100, 0, 0],
    ['clicks later', 350, 0, 1],
    ['clicks at another place', 100, 40, 1],
    ['is ignored if the next frame was drawn late', 350, 0, 0, 350],
    ['is ignored if frames are slow', 280, 0, 0, 100],
  ])('%s', (_, wait, slip, expected, frame = 16) => {
    const world = startHeadless(1334, 750);
    // The window is made last and lies on top, so it takes the first tap and uncovers the button
    // behind it.
    const [behind, window] = [button(), button()];
    const bought = vi.fn();
    behind.onClick(null, bought);
    window.onClick(null, () => window.removeFromParent());
    world.click(50, 25);
    // An ignored tap does not extend the time in which taps are ignored.
    world.advance(wait / 2, frame);
    world.click(50, 25);
    world.advance(wait / 2, frame);
    world.click(50 + slip, 25);
    expect(bought).toHaveBeenCalledTimes(expected);
    behind.dispose();
  });

  it("does not close a window that the first one has opened, nor answer the window's next question", () => {
    const world = startHeadless(1334, 750);
    const [opener, window] = [button(), button()];
    const clicked = vi.fn(() => window.removeFromParent());
    const pressed = vi.fn();
    window.onClick(null, clicked);
    window.on('down', null, pressed);
    window.visible = false;
    opener.onClick(null, () => void (window.visible = true));
    const tap = () => (world.click(50, 25), clicked.mock.calls.length);
    // The first tap opens the window and the second lands on it. Neither 'down' nor 'click' may
    // reach the window.
    expect([tap(), tap(), pressed.mock.calls.length]).toEqual([0, 0, 0]);
    world.advance(400);
    expect(tap()).toBe(1);
    world.frame();
    // Puts the closed window back at the same place, like a next question. The tap after it is
    // ignored and the count stays at 1.
    root.addChild(window);
    expect(tap()).toBe(1);
    // A press that is ignored as a tap can still begin a drag.
    world.drag(50, 25, 300, 25);
    expect([clicked, pressed].map(({ mock }) => mock.calls.length)).toEqual([1, 2]);
    world.advance(400);
    expect(tap()).toBe(2);
    for (const one of [opener, window]) one.dispose();
  });

  it('does not undo what the first one has switched', () => {
    const world = startHeadless(1334, 750);
    const opener = button();
    let isOpen = false;
    opener.onSwitch(null, () => (isOpen = !isOpen));
    // If the second tap of each pair counted, it would switch back, and the first round would end
    // with false instead of true.
    for (const expected of [true, false]) {
      world.click(50, 25);
      world.click(50, 25);
      expect(isOpen).toBe(expected);
      world.advance(400);
    }
    opener.dispose();
  });

  it('does not pay again after `ignoreDoubleTap`, which has no effect outside of a click', () => {
    const world = startHeadless(1334, 750);
    const [refresh, more] = [button(), button(300)];
    const paid = vi.fn(() => stage.input.ignoreDoubleTap());
    const counted = vi.fn();
    refresh.onClick(null, paid);
    more.onClick(null, counted);
    // The waits add up to 400 ms. The taps after 90 and 180 ms are ignored and the one after the
    // loop is paid again, which makes two.
    for (const wait of [90, 90, 220]) {
      world.click(50, 25);
      world.advance(wait);
    }
    world.click(50, 25);
    expect(paid).toHaveBeenCalledTimes(2);
    world.click(350, 25);
    // No click is being handled here, so the call does nothing and the next tap counts.
    stage.input.ignoreDoubleTap();
    world.click(350, 25);
    expect(counted).toHaveBeenCalledTimes(2);
    for (const one of [refresh, more]) one.dispose();
  });

  /** Taps ten times, every `every` ms, and draws a frame every `frame` ms. */
  function pressTen(every: number, held: number, frame: number): void {
    const { platform } = startHeadless(1334, 750);
    // Clock and loop advance together by 1 ms. `held` must be less than `every`, or the release
    // would never come. A frame that is due at the same moment as a press is drawn before it.
    for (let time = 0; time < 10 * every; time++, platform.time++) {
      if (time % frame === 0) stage.frame(frame);
      if (time % every === 0) stage.input.pointerDown(1, 50, 25);
      if (time % every === held) stage.input.pointerUp(1, 50, 25);
    }
  }

  // Steady tapping every 220 ms is accepted in full, even with frames 66 ms apart. Faster tapping
  // loses half of the taps.
  it.each([
    [220, 60, 16, 10],
    [220, 160, 33, 10],
    [220, 160, 66, 10],
    [150, 60, 16, 5],
    [200, 160, 66, 5],
  ])('taps every %i ms, held for %i ms, with a frame every %i ms: %i of 10 switch', (every, held, frame, count) => {
    const changed = vi.fn();
    const one = button().onSwitch(null, changed);
    pressTen(every, held, frame);
    expect(changed).toHaveBeenCalledTimes(count);
    one.dispose();
  });

  it.each([
    [350, 100, 16, 10],
    [350, 100, 33, 10],
    [200, 60, 16, 5],
  ])(
    'taps every %i ms, held for %i ms, with a frame every %i ms: %i of 10 windows close',
    (every, held, frame, count) => {
      const closed = vi.fn();
      // All ten lie at the same place. A tap that counts removes the top one, while an ignored tap
      // leaves it for the next tap.
      const windows = Array.from({ length: 10 }, () => button());
      for (const one of windows) one.onClick(null, () => (closed(), one.removeFromParent()));
      pressTen(every, held, frame);
      expect(closed).toHaveBeenCalledTimes(count);
      for (const one of windows) one.dispose();
    },
  );

  it('shows the button as pressed even if it is ignored', () => {
    const world = startHeadless(1334, 750);
    const place = { x: 0, y: 0, width: 100, height: 40 };
    const main = makeComponent({ children: [{ kind: 'component', src: 'row', name: 'one', ...place }] }, [rowItem()]);
    const one = main.getChild('one') as UiButton;
    const changed = vi.fn();
    one.onSwitch(null, changed);
    // Page 1 is the pressed look and page 0 the normal one. An ignored press gets the look through
    // 'held' and loses it through 'released', without any 'down' or 'up'.
    const page = () => one.getController('button').selectedIndex;
    world.click(5, 5);
    stage.input.pointerDown(0, 5, 5);
    expect(page()).toBe(1);
    stage.input.pointerUp(0, 5, 5);
    expect([page(), changed.mock.calls.length]).toEqual([0, 1]);
    // The button's window closes during the press.
    world.advance(1000);
    stage.input.pointerDown(0, 5, 5);
    // The button has left the stage at the release and gets no 'up', so 'released' has to reset
    // its look. The tap causes no switch.
    main.removeFromParent();
    stage.input.pointerUp(0, 5, 5);
    expect([page(), changed.mock.calls.length]).toEqual([0, 1]);
    main.dispose();
  });

  it("is not ignored after the device's clock was set back", () => {
    const world = startHeadless(1334, 750);
    const changed = vi.fn();
    const one = button().onSwitch(null, changed);
    // The tap happens an hour ahead. Once the clock is back, its time lies in the future, and a
    // plain comparison of times would ignore taps for an hour.
    world.platform.time += 3_600_000;
    world.click(50, 25);
    world.platform.time -= 3_600_000;
    world.frame();
    // Watches from the first frame after the clock change on: the following frames must not search
    // for nodes because of the old tap.
    const searched = vi.spyOn(stage.input, 'hitPath');
    world.advance(400);
    expect(searched).not.toHaveBeenCalled();
    searched.mockRestore();
    world.click(50, 25);
    expect(changed).toHaveBeenCalledTimes(2);
    one.dispose();
  });

  it.each([
    ['first', 50, 400],
    ['second', 400, 50],
  ])("sends 'down' but no click if it is the %s finger of a pinch", (_, first, second) => {
    const world = startHeadless(1334, 750);
    // The component behind also covers x = 400, where the other finger goes. Adding the window
    // again puts it on top of that component.
    const [window, behind] = [button(), makeComponent({ width: 1000, height: 500 })];
    root.addChild(window);
    const touches: number[] = [];
    const clicked = vi.fn();
    window.onClick(null, () => window.removeFromParent());
    behind.on('down', null, (info: PointerInfo) => touches.push(info.touches.length));
    behind.onClick(null, clicked);
    world.click(50, 25);
    touches.length = 0;
    // The press at 50 comes right after the closing and would be ignored alone, while the one at
    // 400 would not. Whichever is first, both have sent 'down' once the second finger joins.
    stage.input.pointerDown(1, first, 25);
    stage.input.pointerDown(2, second, 25);
    expect([touches.length, stage.touches.length]).toEqual([2, 2]);
    // Releases the finger at x = 50, which is pointer 1 or 2 depending on the order.
    stage.input.pointerUp(first === 50 ? 1 : 2, 50, 25);
    expect(clicked).not.toHaveBeenCalled();
    // Ends the other finger as cancelled, so that it clicks nothing and no pressed pointer remains
    // for later tests.
    stage.input.pointerUp(first === 50 ? 2 : 1, 400, 25, true);
    for (const one of [window, behind]) one.dispose();
  });

  it('clicks the next entry at the same place of a refilled list, and a neighbouring row', () => {
    const world = startHeadless(1334, 750);
    const main = makeComponent({ children: [listChild()] }, [rowItem()]);
    const list = main.getChild('list') as UiList;
    const claimed: string[] = [];
    let rows = ['a', 'b', 'c', 'd'];
    list.itemRenderer = (index: number, row: UiButton) => {
      // Keeps the entry that the row shows now, because `rows` is replaced by the time of a later
      // tap.
      const name = rows[index];
      row.offAll().onClick(null, () => {
        claimed.push(name);
        rows = rows.filter((one) => one !== name);
        list.numItems = 0;
        list.numItems = rows.length;
      });
    };
    list.numItems = rows.length;
    // The first two taps hit the top row, which shows 'a' and then 'b'. At 41 the finger is on the
    // second row of the remaining 'c' and 'd', hence 'd'.
    for (const y of [39, 39, 41]) {
      world.click(50, y);
      world.frame();
    }
    expect(claimed).toEqual(['a', 'b', 'd']);
    main.dispose();
  });

  // Taps up to 650 ms after the change are repetitions, those from 700 ms on are not. At 300 ms,
  // the taps after 300 and 600 ms repeat and the third, after 900 ms, does not.
  it.each([
    [300, 3],
    [400, 2],
    [500, 2],
    [650, 2],
    [700, 1],
  ])('counts as a repetition if taps follow every %i ms; tap %i after the change no longer does', (every, count) => {
    const world = startHeadless(1334, 750);
    const repeated: boolean[] = [];
    const claim = button().onClick(null, () => {
      // `push` returns the new length, so only the first tap is marked as a change. Later taps
      // just record whether they count as repetitions.
      if (repeated.push(stage.input.isRepeatedTap) === 1) stage.input.ignoreDoubleTap();
    });
    for (let i = 0; i <= count; i++) {
      world.click(50, 25);
      world.advance(every);
    }
    expect(repeated).toEqual([false, ...Array(count - 1).fill(true), false]);
    claim.dispose();
  });
});
