import { beforeAll, beforeEach, expect, it } from 'vitest';
import { setReporter } from '../engine/report';
import { startHeadless } from '../engine/testing/headless';
import { FunctionManage } from './FunctionManage';
import { FunctionManageIdx as Idx } from './FunctionManageIdx';
import { GameConfig } from './GameConfig';
import { ManageBasis } from './ManageBasis';
import { TemplateReader } from './TemplateReader';
import { partOf } from './testing/partOf';

const gate = FunctionManage.inst;
const player = { lv: 20, MountIdx: 0 };
let prompts: string[];

beforeAll(() => {
  startHeadless();
  // Ids without a table row, such as 1, are reported on each lookup.
  setReporter(() => {});
  TemplateReader.useTables({
    FunctionLv_A: {
      key: ['id', 'lv', 'memo'],
      data: [
        [Idx.SHOP, 20, 'shop'],
        [Idx.GEM, 25, 'gems'],
        [Idx.MAIL, 30, 'mail'],
        [Idx.TEMPLE_GODBEAST, 40, 'beast'],
        [Idx.ACTIVITY_SIGN, 99, 'sign'],
      ],
    },
  });
  ManageBasis.CharData = partOf(player);
  // `checkTask` writes the hint into the record from `getPanelUIParam`, so `showPanel` can collect
  // it from there.
  ManageBasis.PanelManage = {
    getPanelUIParam: () => ({}),
    showPanel: (_id: number, record: { memo: string }) => prompts.push(record.memo),
  } as never;
});

beforeEach(() => {
  prompts = [];
  Object.assign(player, { lv: 20, MountIdx: 0 });
  GameConfig.iosVerify = false;
});

it('opens functions by level, and shows a hint for a closed one', () => {
  expect([gate.IsOpen(Idx.SHOP), gate.IsOpen(Idx.GEM), gate.IsOpen(1), gate.IsOpen(-1), prompts]).toEqual([
    true,
    false,
    false,
    false,
    [],
  ]);
  expect([
    gate.IsOpenAndPrompt(Idx.SHOP),
    gate.IsOpenAndPrompt(Idx.GEM),
    gate.IsOpenAndPrompt(1),
    gate.IsOpenAndPrompt([Idx.SHOP, -1]),
  ]).toEqual([true, false, false, false]);
  // Id 1 has no row and -1 closes the whole list, so both give an empty hint.
  expect(prompts).toEqual(['gems', '', '']);
});

it('of several functions, the first to open counts; a function whose feature the player owns is open', () => {
  // Id 1 is skipped for lack of a row, which leaves level 30.
  expect([
    gate.getOpenLV([Idx.MAIL, Idx.GEM]),
    gate.getOpenLV([Idx.MAIL, 1]),
    gate.getOpenLV(Idx.TEMPLE_GODBEAST),
  ]).toEqual([25, 30, 40]);
  player.MountIdx = 1;
  expect([gate.getOpenLV(Idx.TEMPLE_GODBEAST), gate.getOpenLVByTem(Idx.TEMPLE_GODBEAST)]).toEqual([0, 40]);
});

it('reads the conditions "fun:id" and "lv:level"', () => {
  const texts = [`fun:${Idx.SHOP}`, `fun:${Idx.GEM}`, 'lv:20', 'lv:21', '', 'any'];
  expect(texts.map((text) => gate.IsOpenEx(text))).toEqual([true, false, true, false, true, true]);
  gate.IsOpenEx(`fun:${Idx.GEM}`, true);
  gate.IsOpenEx('lv:21', true);
  // An unmet "lv:" condition returns before the prompt, so only the gems leave a hint.
  expect(prompts).toEqual(['gems']);
});

it('closes payments and opens the sign-in while an app store reviews the client', () => {
  GameConfig.iosVerify = true;
  // The sign-in needs level 99, but `IsOpenAndPrompt` goes by the table alone.
  expect([
    gate.IsOpen(Idx.ACTIVITY_SIGN),
    gate.IsOpenAndPrompt(Idx.ACTIVITY_SIGN),
    gate.IsOpen(Idx.RECHARGE_CARD),
  ]).toEqual([true, false, false]);
});
