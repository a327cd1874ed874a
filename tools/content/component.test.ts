/*
 * Runs small XML screens through the real reader, layout and emitter, and compares the resulting
 * component data or the error with what is expected. Each test passes its XML to `build`, which
 * writes it to a file in a temporary folder, reads it back and returns the components of a new
 * builder. Only the surroundings (pictures, emblem addresses and language texts) are invented
 * here, so the expected positions follow from the fixed picture size of 100 by 50. The last test
 * also feeds the output of `draftComponent` into the builder, which ties the two modules together.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it } from 'vitest';
import type { ChildData } from '../../src/engine/ui/PackageFormat';
import { ComponentBuilder } from './component';
import { draftComponent } from './draft';
import { hasEmblem } from './emblems';
import { readXml } from './xml';

const folder = mkdtempSync(join(tmpdir(), 'screens-'));
// The folder still holds the last screen at this point, so it can only be removed with
// `recursive`.
afterAll(() => rmSync(folder, { recursive: true }));

function build(xml: string) {
  // Every call overwrites the same file, which works because a build finishes before the next one
  // starts. The tests of error messages rely on this file name.
  const file = join(folder, 'Screen.xml');
  writeFileSync(file, xml);
  const builder = new ComponentBuilder({
    pkg: 'Try',
    // A source with "nowhere" in it stands for a picture that does not exist. All others are
    // found, with or without the prefix "Common/", which is cut off so that it does not appear
    // twice in the address.
    find: (src) =>
      src.includes('nowhere') ? null : { url: `ui://Common/${src.replace('Common/', '')}`, width: 100, height: 50 },
    icon: (name) => (hasEmblem(name) ? `i_${name}` : null),
    language: (id) => (id === 1 ? 'Shop' : undefined),
  });
  builder.build(readXml(file), 'Screen');
  return builder.built;
}

const place = ({ x, y, width, height }: ChildData) => [x, y, width, height];

describe('screens', () => {
  it('place children by rows and edges, and say how they move and grow when the screen does', () => {
    const [{ data }] = build(`<component size="400 200" pad="10">
      <row gap="10"><image src="a"/><image src="b" grow="1" h="50"/><image src="c" w="40" h="50"/></row>
      <image src="d" right="5" bottom="5"/>
      <image src="e" left="0" top="0" right="0" bottom="0"/>
      <image src="f" left="20" right="40" top="30" w="100"/>
      <column left="0" right="0" top="0"><text text="Prizes" align="center"/></column>
    </component>`);
    // In the row, 380 pixels remain inside the padding. Less the two gaps of 10 and the fixed
    // widths 100 and 40, "b" gets 220. "f" has a width as well as both edges, so it is centred
    // between 20 and 360: 190 - 50 = 140. Rows and columns add no child of their own.
    expect(data.children.map(place)).toEqual([
      [10, 10, 100, 50],
      [120, 10, 220, 50],
      [350, 10, 40, 50],
      [295, 145, 100, 50],
      [0, 0, 400, 200],
      [140, 30, 100, 50],
      [0, 0, 400, 24],
    ]);
    // Shares of the component's growth that are added to a child's x, width, y and height.
    expect(data.children.map((child) => child.grow)).toEqual([
      undefined,
      [0, 1, 0, 0],
      [1, 0, 0, 0],
      [1, 0, 1, 0],
      [0, 1, 0, 1],
      [0.5, 0, 0, 0],
      [0.5, 0, 0, 0],
    ]);
  });

  it('apply the margin of an inner component once, and not to its children too', () => {
    const screens = build(
      '<component size="400 200"><com name="bar" size="100 50" place="top" margin="80 0 0 0"><image src="a"/></com></component>',
    );
    // The outer component comes first, because the builder stores each component before it builds
    // those inside. The bar is centred at (400 - 100) / 2 = 150 and moved down by 80, while its
    // picture starts at 0, 0 of the bar.
    expect(screens.map(({ data }) => place(data.children[0]))).toEqual([
      [150, 80, 100, 50],
      [0, 0, 100, 50],
    ]);
  });

  it('refuse texts that are too small for a phone', () => {
    expect(() => build('<component size="400 200"><text text="Fine print" size="16"/></component>')).toThrow(
      'at least 20',
    );
  });

  it('repeat an element for each value of `each`', () => {
    const [{ data }] = build(
      '<component size="400 200"><image name="box_$" src="a" each="1-3 9" data="n$"/></component>',
    );
    expect(data.children.map(({ name, data: note }) => [name, note])).toEqual([
      ['box_1', 'n1'],
      ['box_2', 'n2'],
      ['box_3', 'n3'],
      ['box_9', 'n9'],
    ]);
  });

  it('hide the children of a hidden row, and change looks page by page', () => {
    const [{ data }] = build(`<component size="400 200">
      <controller name="c_tab" pages=",,"/><controller name="c_new"/>
      <row show="c_tab:1"><text name="a" text="A" show="c_new:1"><look on="c_tab:1" color="red"/><look on="c_tab:2" color="#00ff00"/></text></row>
    </component>`);
    // The condition of the row becomes a gear of the text, beside the text's own, so both must
    // hold. `values` is indexed by page: page 0 of "c_tab" has no look and gives null. The colour
    // name "red" is replaced by its code.
    expect(data.children[0].gears).toEqual([
      { controller: 'c_tab', property: 'visible', pages: [1] },
      { controller: 'c_new', property: 'visible', pages: [1] },
      { controller: 'c_tab', property: 'color', values: [null, '#e27560', '#00ff00'] },
    ]);
  });

  it('accept the names of pages in place of their numbers', () => {
    const [{ data }] = build(`<component size="400 200">
      <controller name="c_state" pages="open,,done"/><controller name="c_box" pages="2,1,0"/>
      <part name="a" src="b" show="c_state:done,1 c_box:2" tie="c_state:done"><look on="c_state:open" alpha="0.5"/></part>
    </component>`);
    // "done" is the third page, hence number 2. The pages of "c_box" are named with digits in
    // reverse to settle a conflict: "2" means page number 2, not the page with the name "2", which
    // is page 0.
    expect(data.children[0]).toMatchObject({
      related: { controller: 'c_state', page: 2 },
      gears: [
        { controller: 'c_state', property: 'visible', pages: [2, 1] },
        { controller: 'c_box', property: 'visible', pages: [2] },
        { controller: 'c_state', property: 'alpha', values: [0.5] },
      ],
    });
  });

  it('refuse children that would not be shown', () => {
    // Each case is built separately, because the first error ends a build.
    for (const lost of [
      '<part src="b"><controller name="c_ani"/></part>',
      '<part src="b"><image src="a"/></part>',
      '<column><controller name="c_ani"/></column>',
    ])
      expect(() => build(`<component size="400 200">${lost}</component>`)).toThrow('has no place');
  });

  it('accept the name of an emblem in a look, as in the part itself', () => {
    const [{ data }] = build(`<component size="400 200">
      <controller name="c_war" pages=","/>
      <part name="a" src="b" icon="crossed-swords"><look on="c_war:1" icon="tied-scroll"/></part>
    </component>`);
    // The address is made of the package "Try" and the name that `icon` returns, so a look must
    // resolve emblems just as the part does.
    expect(data.children[0].gears).toEqual([
      { controller: 'c_war', property: 'icon', values: [null, 'ui://Try/i_tied-scroll'] },
    ]);
  });

  it('turn and grow children about their middle, unless they have a pivot', () => {
    const [{ data }] = build(`<component size="400 200">
      <image name="a" src="a"/><image name="b" src="b" pivot="0 1"/><image name="c" src="c"/>
      <transition name="ani_show">
        <key of="a" scale="0 0 > 1 1"/><key of="b" rotation="0 > 90"/><key of="c" alpha="0 > 1"/>
      </transition>
    </component>`);
    // "a" is scaled and gets the middle as its pivot, "b" is rotated but keeps its own, and "c"
    // only fades, which needs none.
    expect(data.children.map(({ pivot }) => pivot)).toEqual([[0.5, 0.5], [0, 1], undefined]);
  });

  it('report the file and the line of a mistake', () => {
    // `toThrow` looks for a part of the message, so the last case checks only file and line and
    // leaves the wording to the XML reader. The XML is also passed to `expect`, to show which case
    // failed.
    for (const [xml, message] of [
      ['<component>\n</component>', ':1: <component> needs a size'],
      ['<component size="10 10">\n<image src="nowhere"/></component>', ':2: there is no "nowhere"'],
      ['<component size="10 10">\n\n<icon icon="no-such-thing"/></component>', ':3: there is no emblem'],
      [
        '<component size="10 10">\n<text text="a" show="c_tab:1"/></component>',
        ':2: "Screen" has no controller "c_tab"',
      ],
      [
        '<component size="10 10"><controller name="c_tab" pages="open,"/>\n<text text="a" show="c_tab:opne"/></component>',
        ':2: "c_tab" has no page "opne"',
      ],
      ['<component size="10 10">\n<row live="true"/></component>', ':2: only what has a name'],
      ['<component size="10 10">\n<text text="@7"/></component>', ':2: there is no language text 7'],
      ['<component size="10 10">\n<text text="a" grwo="1"/></component>', ':2: <text> has no attribute "grwo"'],
      ['<component size="10 10">\n<box dir="row"/></component>', ':2: <box> has no attribute "dir"'],
      ['<component size="10 10">\n<row></component>', ':2: '],
    ])
      expect(() => build(xml), xml).toThrow(`Screen.xml${message}`);
  });

  it('can be drafted from a list, with everything that it asks for', () => {
    // "com_window" is left out when the children are drafted and has to come back through the
    // popup frame. "lst_tab" is drafted as a menu, and the button in the entries of "lst_goods"
    // makes them wide rows instead of tiles.
    const built = build(
      draftComponent({
        says: 'popup',
        controllers: { c_state: { 0: 'open', 3: 'done' } },
        transitions: { ani_show: '' },
        children: {
          com_window: {},
          text_name: { kind: 'text' },
          lst_tab: { kind: 'list', row: { children: { title: { kind: 'text' } } } },
          btn_buy: { kind: 'button' },
          lst_goods: {
            kind: 'list',
            row: {
              children: { com_slot: { widget: 'ComSlot' }, btn_ok: { kind: 'button' }, bar_time: { kind: 'progress' } },
            },
          },
        },
      }),
    );
    // Entries of lists are components of their own, so the names are gathered from all that were
    // built. Frames and button pictures add further children, which `arrayContaining` permits.
    const names = built.flatMap(({ data }) => data.children.map((child) => child.name));
    expect(names).toEqual(
      expect.arrayContaining([
        'com_window',
        'text_name',
        'lst_tab',
        'btn_buy',
        'lst_goods',
        'com_slot',
        'btn_ok',
        'bar_time',
        'title',
      ]),
    );
    // The highest page number is 3, so the draft writes three commas, which split into four pages.
    // The gap at 1 and 2 is filled, and the descriptions do not become page names.
    expect(built[0].data.controllers).toEqual([{ name: 'c_state', pages: ['', '', '', ''] }]);
    expect(built[0].data.transitions![0].name).toBe('ani_show');
  });
});
