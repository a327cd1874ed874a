/*
 * Checks lists in a headless stage, from where rows are placed to how they are drawn again,
 * scrolled, selected and fitted to their window. The tests build a component with one list, set a
 * renderer or provider where needed, and then assign `numItems`, which draws the rows. Expected
 * positions follow from plain rows of 100 by 40 units and a list height of 200 unless a test sets
 * another. The world is shared, so the root is emptied before each test.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { listChild, makeComponent, rowItem } from '../testing/component';
import { startHeadless, type World } from '../testing/headless';
import type { ListChild } from './PackageFormat';
import type { UiButton } from './UiButton';
import type { UiList } from './UiList';
import { UiObject } from './UiObject';
import { root } from './UiRoot';
import type { UiTree } from './UiTree';
import { UiTreeNode } from './UiTreeNode';

let world: World;

function makeList(more: Partial<ListChild> = {}): UiList {
  return makeComponent({ children: [listChild(more)] }, [rowItem(), rowItem('tall', 100, 120)]).getChild(
    'list',
  ) as UiList;
}

beforeAll(() => {
  world = startHeadless();
});

beforeEach(() => {
  // Lists left on the root would lie under the pointer of the next test and could take its clicks
  // and drags.
  root.removeChildren(0, root.numChildren - 1, true);
});

describe('positions of the items', () => {
  // Each case gives the place of the third row and the size of the content, with gaps of 10. At
  // width 330, three rows need 3 * 100 + 2 * 10 = 320 and share a line, so the fourth starts a
  // second line and the height is 90. At width 250 only two fit, and resizing widens them to 120
  // each, which fills the 250. A page of 220 by 100 holds two by two rows, so the fifth row opens
  // a second page and the width becomes 440.
  it.each<[ListChild['layout'], Partial<ListChild>, number, number[], number[]]>([
    ['column', {}, 3, [0, 100], [100, 140]],
    ['row', {}, 3, [220, 0], [320, 40]],
    ['flowHorizontal', { width: 330 }, 4, [220, 0], [320, 90]],
    ['flowHorizontal', { width: 250, autoResizeItem: true }, 3, [0, 50], [250, 90]],
    ['flowVertical', { height: 100 }, 3, [110, 0], [210, 90]],
    ['pages', { width: 220, height: 100 }, 5, [0, 50], [440, 100]],
  ])('%s', (layout, more, count, third, size) => {
    const list = makeList({ layout, lineGap: 10, columnGap: 10, ...more });
    list.numItems = count;
    const item = list.rowAt(2);
    expect([item.x, item.y]).toEqual(third);
    expect([list.scrollPane!.contentWidth, list.scrollPane!.contentHeight]).toEqual(size);
  });

  it('are known before the rows exist, even if rows have different components', () => {
    const list = makeList();
    list.setVirtual();
    list.itemProvider = (index) => (index % 2 ? 'ui://Test/tall' : 'ui://Test/row');
    list.numItems = 100;
    // Rows alternate between 40 and 120 units, so 100 rows make 50 pairs of 160, which is 8000.
    // The last position is 200 less, the height of the view.
    expect(list.scrollPane!.contentHeight).toBe(50 * 160);
    list.scrollToView(99);
    expect(list.scrollPane!.posY).toBe(50 * 160 - 200);
  });

  it('scroll to the very end though rows grow while they are drawn, and stay in view while earlier rows grow', () => {
    const list = makeList();
    list.setVirtual();
    list.itemRenderer = (index, row) => (row.height = 30 + (index % 5) * 20);
    list.numItems = 60;
    const pane = list.scrollPane!;
    pane.scrollBottom();
    const last = list.rowAt(59);
    expect([pane.posY, last.y + last.height]).toEqual([pane.contentHeight - 200, pane.contentHeight]);
    // Rows above the view get their real height, between 30 and 110, only when scrolling up draws
    // them. The pane must make up for the difference, so that the first visible row moves by
    // exactly the 15 units scrolled.
    for (let i = 0; i < 40; i++) {
      const first = list.rowAt(list.getFirstChildInView());
      const seen = first.y - pane.posY;
      pane.setPosY(pane.posY - 15);
      expect(first.y - pane.posY).toBe(seen + 15);
    }
    pane.scrollTop();
    pane.scrollBottom(true);
    world.advance(3000);
    expect(pane.isBottomMost).toBe(true);
  });
});

describe('rows', () => {
  it('show the selection, unless their renderer sets another page', () => {
    const list = makeList();
    list.numItems = 3;
    const page = (index: number) => list.rowAt(index).getController('button').selectedIndex;
    // Both clicks hit the second row, which covers 40 to 80. The second click must not deselect
    // it.
    world.click(20, 50);
    world.click(20, 50);
    expect([page(0), page(1)]).toEqual([0, 1]);
    // Row 1 is still selected here, but the page that the renderer sets wins over the one for the
    // selection.
    list.itemRenderer = (index, row: UiButton) => row.setPage('button', index === 2 ? 1 : 0);
    list.numItems = 3;
    expect([page(1), page(2)]).toEqual([0, 1]);
  });

  it('can be added by other code', () => {
    const list = makeList({ lineGap: 10 });
    for (let i = 0; i < 3; i++) {
      const item = new UiObject();
      item.setSize(100, 40);
      list.addChild(item);
    }
    // Rows added without `numItems` are placed by the next frame. The third lies at 2 * (40 + 10)
    // = 100.
    world.frame();
    expect([list.numItems, list.rowAt(2).y, list.childIndexToItemIndex(2)]).toEqual([3, 100, 2]);
  });

  it('are still drawn after a renderer has failed', () => {
    const list = makeList();
    list.setVirtual();
    list.itemRenderer = () => {
      throw new Error('no');
    };
    expect(() => (list.numItems = 3)).toThrow('no');
    list.itemRenderer = (index, row) => (row.data = index);
    // The count is the same as in the failed attempt, so the list must neither skip this drawing
    // nor still believe that it is drawing.
    list.numItems = 3;
    expect(list.rowAt(2).data).toBe(2);
  });
});

describe('a reused row', () => {
  const place = { x: 0, y: 0, width: 100, height: 20 };
  // The gear has no colour for page 'open', so the note keeps its own '#111111' there, and turns
  // '#22ff22' on page 'won'.
  const makeRows = () =>
    makeComponent({ children: [listChild({ item: 'ui://Test/entry' })] }, [
      {
        ...rowItem('entry'),
        controllers: [
          { name: 'button', pages: ['up', 'down'] },
          { name: 'state', pages: ['open', 'won'] },
        ],
        children: [
          {
            ...place,
            kind: 'text',
            name: 'note',
            text: 'none',
            color: '#111111',
            gears: [{ controller: 'state', property: 'color', values: [null, '#22ff22'] }],
          },
          { ...place, kind: 'loader', name: 'picture', url: 'ui://Test/row' },
          { ...place, kind: 'input', name: 'field' },
          listChild({ name: 'prizes' }),
        ],
      },
      rowItem(),
    ]).getChild('list') as UiList;
  const shown = (row: any) => [
    row.getChild('note').text,
    row.getChild('note').color,
    row.getChild('note').visible,
    row.getChild('picture').icon,
    row.getController('state').selectedIndex,
    row.getChild('prizes').numItems,
  ];

  it('shows nothing of its previous entry', () => {
    const list = makeRows();
    const entries: ((row: any) => void)[] = [
      () => {},
      (row) => {
        row.setPage('state', 1);
        Object.assign(row.getChild('note'), { text: 'yes', color: '#ff0000', visible: false });
        row.getChild('picture').icon = '';
        row.getChild('prizes').numItems = 2;
      },
      (row) => row.setPage('state', 1),
      (row) => (row.getChild('note').text = 'no'),
    ];
    const seen = entries.map((draw) => {
      list.itemRenderer = (_, row) => draw(row);
      list.numItems = 1;
      return shown(list.rowAt(0));
    });
    // One row is drawn four times. Whatever a renderer leaves alone must return to the package's
    // value: the third drawing sets only the page, so the colour comes from the gear and not from
    // the earlier '#ff0000'. In the second, the colour set after the page wins over the gear.
    expect(seen).toEqual([
      ['none', '#111111', true, 'ui://Test/row', 0, 0],
      ['yes', '#ff0000', false, '', 1, 2],
      ['none', '#22ff22', true, 'ui://Test/row', 1, 0],
      ['no', '#111111', true, 'ui://Test/row', 0, 0],
    ]);
  });

  it('keeps changes by the player, by an inner list and by code that runs between two drawings', () => {
    const list = makeRows();
    list.itemRenderer = (_, row) => {
      row.getChild('prizes').numItems = 2;
      row.getChild('prizes').selectedIndex = 1;
    };
    list.numItems = 1;
    const row = list.rowAt(0);
    // These two changes happen outside the renderer, so the next drawing must not undo them. The
    // inner list's highlighted row must survive as well, although the renderer assigns the same
    // index again.
    row.getChild('field').write('mine');
    row.getChild('note').text = 'taken';
    list.numItems = 1;
    const chosen = row.getChild('prizes').rowAt(1).getController('button').selectedIndex;
    expect([row.getChild('field').text, row.getChild('note').text, chosen]).toEqual(['mine', 'taken', 1]);
  });
});

describe('scrolling', () => {
  it('works in other lists after a drag was cancelled or its list was removed', () => {
    for (const end of ['cancel', 'dispose']) {
      const list = makeList();
      list.numItems = 20;
      world.drag(20, 180, 20, 100, 3);
      world.platform.time += 200;
      const other = makeList({ x: 200 });
      other.numItems = 20;
      // The listener ends the drag from inside its own scroll event. It can run again after the
      // parent is gone, hence the optional call.
      list.scrollPane!.on('scroll', null, () => {
        if (end === 'cancel') list.scrollPane!.cancelDragging();
        else list.parent?.dispose();
      });
      world.drag(20, 180, 20, 60);
      world.drag(220, 180, 220, 60);
      expect(other.scrollPane!.posY).toBeGreaterThan(50);
      root.removeChildren(0, root.numChildren - 1, true);
    }
  });

  it('moves the outer list if the inner one has nothing to scroll', () => {
    const main = makeComponent({ children: [listChild({ item: 'ui://Test/nest' })] }, [
      { ...rowItem('nest', 100, 150), children: [listChild({ height: 150 })] },
      rowItem(),
    ]);
    const list = main.getChild('list') as UiList;
    // The first inner list has 20 * 40 = 800 units in a view of 150 and scrolls by itself. The
    // others have only 80, so a drag on them must pass to the outer list.
    list.itemRenderer = (index, row) => (row.getChild('list').numItems = index ? 2 : 20);
    list.numItems = 4;
    world.drag(20, 100, 20, 20);
    expect(list.scrollPane!.posY).toBe(0);
    list.scrollToView(1, false, true);
    world.drag(20, 100, 20, 20);
    // Row 1 starts at 150, and dragging up by 80 adds to that. A position above 200 shows that the
    // outer list has moved.
    expect(list.scrollPane!.posY).toBeGreaterThan(200);
  });
});

it('a tree folds and unfolds, and keeps the same entry selected', () => {
  const tree = makeComponent({ children: [listChild({ tree: { indent: 20 } })] }, [rowItem()]).getChild(
    'list',
  ) as UiTree;
  const folders = ['a', 'b'].map((name) => {
    const folder = tree.rootNode.addChild(new UiTreeNode(true));
    for (const leaf of ['1', '2']) folder.addChild(new UiTreeNode()).data = name + leaf;
    return folder;
  });
  const clicks: unknown[] = [];
  tree.on('clicknode', null, (node: UiTreeNode) => clicks.push(node.data));
  tree.refresh();
  expect(tree.numItems).toBe(2);
  tree.selectNode(folders[1].children[1]);
  // Selecting a leaf unfolds its folder, so the rows are a, b, b1 and b2, with b2 at index 3. It
  // also sends 'clicknode', just as a click would.
  expect([tree.numItems, tree.selectedIndex, clicks]).toEqual([4, 3, ['b2']]);
  tree.expand(folders[0]);
  // Unfolding the first folder puts two rows above b2. The selection must follow the node and not
  // stay at index 3.
  expect([tree.numItems, tree.selectedNode!.data]).toEqual([6, 'b2']);
  // This hits the first row, folder a, which folds again and becomes the selected node.
  world.click(20, 10);
  expect([tree.numItems, tree.selectedNode]).toEqual([4, folders[0]]);
});

it('a window is only as high as its rows need, and keeps its full height without rows', () => {
  const list = makeList({ height: 280, grow: [0, 0, 0, 1], fitsRows: true });
  // The window has 20 units besides the list's 280. Four rows need 160, which gives 180, while 100
  // rows are cut off at the full 300. The window also stays at 300 without rows.
  const heights = [4, 100, 0].map((count) => ((list.numItems = count), list.parent!.height));
  expect(heights).toEqual([300 - 280 + 4 * 40, 300, 300]);
  list.numItems = 4;
  // A hidden list no longer shrinks the window. Showing it again must bring back the 180 without a
  // new `numItems`.
  const withList = [false, true].map((isShown) => ((list.visible = isShown), list.parent!.height));
  expect(withList).toEqual([300, 300 - 280 + 4 * 40]);
});

it('a virtual list fills its window when the window becomes higher for more rows', () => {
  const list = makeList({ height: 280, grow: [0, 0, 0, 1], fitsRows: true });
  list.setVirtual();
  // Three rows shrink the list to 120 units. With 100 rows it grows back to 280, and it must
  // create the 7 rows that fit then, not just those that fitted the smaller view.
  const rowsInView = [3, 100].map((count) => ((list.numItems = count), list.numChildren));
  expect(rowsInView).toEqual([3, 280 / 40]);
});

it('a list that is hidden before its rows are removed does not request rows that no longer exist', () => {
  const list = makeList({ height: 280, grow: [0, 0, 0, 1], fitsRows: true });
  let entries = [{ url: 'ui://Test/row' }];
  list.itemProvider = (index) => entries[index].url;
  list.numItems = 1;
  entries = [];
  // The list still counts one row here, but `entries` is already empty, so asking the provider for
  // row 0 would throw. Hiding must therefore restore the window's height without measuring rows.
  list.visible = false;
  list.numItems = 0;
  expect(list.parent!.height).toBe(300);
});
