/*
 * Runs table updates from the announcement to the closed window in a headless engine, with file
 * access and the message box replaced. Running the recorded `okHandler` stands for the player's
 * consent, which opens the window and starts loading. The fakes and `TableUpdates` are shared
 * state, so they are reset before each test.
 */
import { strToU8, zipSync } from 'fflate';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import type { World } from '../engine/testing/headless';
import { setReporter } from '../engine/report';
import type { Callback } from '../engine/Callback';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { PanelManage } from '../ui/framework/PanelManage';
import { loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import './register';
import { TableUpdates } from './TableUpdates';

const archives = new Map<string, unknown>();
let world: World;
let boxes: { okHandler: Callback }[];
const fetched: string[] = [];

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  setReporter(() => {});
  const files = world.platform.files;
  world.platform.files = (url) => {
    // `update/12.zip?v=0.5` gives "12"; any other address goes to the real files.
    const version = /update\/(\d+)/.exec(url)?.[1];
    if (!version) return files(url);
    fetched.push(version);
    const table = archives.get(version);
    // The one row has the version as its id, so the table shows which archive was applied last.
    return table
      ? zipSync({ 'data/Tips.json': strToU8(JSON.stringify({ key: ['id'], data: [[Number(version)]] })) })
      : null;
  };
  const real = PanelManage.inst.showPanel.bind(PanelManage.inst);
  PanelManage.inst.showPanel = (id, record, ...more) => {
    if (id !== Idx.COMMON_MESSAGEBOX) return real(id, record, ...more);
    boxes.push(record as never);
    return true;
  };
});

beforeEach(() => {
  boxes = [];
  fetched.length = 0;
  archives.clear();
  for (const version of ['12', '13', '14', '15']) archives.set(version, true);
  ResConfig.CURR_VERSION = 11;
  Object.assign(TableUpdates, { hotfixArr: [], hotfix_current_version: 0, hotfixPatching: false, relogin: false });
});

const announce = (version1: string) => TableUpdates.versionUpgrade({ version1 });
const state = () => [
  TableUpdates.hotfix_current_version,
  TableUpdates.hotfixPatching,
  PanelManage.inst.IsPanelShow(Idx.COMMON_HOTFIX),
];

it('loads every newer version once and in order, also one that is announced during the update', async () => {
  // Unsorted on purpose, with a word, the current version 11 and an empty entry, none of which may
  // be fetched.
  announce('12,14,13,x,11,');
  expect(boxes.length).toBe(1);
  boxes[0].okHandler.run();
  expect(state()).toEqual([11, true, true]);
  // 12 has already left the queue, so only 15 may be added, and without a second box.
  announce('12,15');
  await expect.poll(state).toEqual([15, false, false]);
  expect([fetched, boxes.length]).toEqual([['12', '13', '14', '15'], 1]);
  expect(TemplateReader.getTemplateArray<string>('Tips').map((row) => row.id)).toEqual([15]);
});

it('closes if an archive cannot be loaded, and offers the version again', async () => {
  // The fake now returns null for 12. The failure empties the queue, so 13 is not applied either
  // and the version stays 11.
  archives.delete('12');
  announce('12,13');
  boxes[0].okHandler.run();
  await expect.poll(state).toEqual([11, false, false]);
  announce('12,13');
  expect(boxes.length).toBe(2);
});

it('after a required restart was announced, every announcement asks for it again', () => {
  announce('12');
  TableUpdates.versionUpgrade({ reLogin: true });
  announce('13');
  // One box each for 12, the restart and 13, while no version stays queued.
  expect([TableUpdates.hotfixArr, boxes.length]).toEqual([[], 3]);
});
