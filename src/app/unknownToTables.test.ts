/*
 * Checks that drawing code copes with ids, levels, colours and rewards that the tables do not
 * know. Each helper builds a real component or screen, gives it one such value and returns a short
 * text, which the list of cases at the end compares with the expected one. `beforeAll` prepares
 * tables, panels and requests once, and the cases share that state.
 */
import { readFileSync } from 'node:fs';
import { beforeAll, expect, it, vi } from 'vitest';
import { runActivity } from '../activity/testing/runActivity';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { FunctionManage } from '../core/FunctionManage';
import { catchRequests } from '../core/testing/sentRequests';
import { UiPackage } from '../engine/ui/UiPackage';
import { root } from '../engine/ui/UiRoot';
import { BuildData } from '../home/BuildData';
import { HomeMap } from '../home/city/HomeMap';
import '../home/register';
import { plotRecord } from '../home/testing/plotRecord';
import { updateLeginFlag } from '../legion/legionNames';
import { LegionData } from '../legion/LegionData';
import { LegionSkillData } from '../legion/LegionSkillData';
import { LegionSkillLevelup } from '../legion/LegionSkillLevelup';
import { GodWillChallenge } from '../pve/heroLadder/GodWillChallenge';
import '../player/testing/player';
import { startPanels } from '../ui/framework/testing/panels';
import { ComHero } from '../ui/widgets/ComHero';
import { partOf } from '../core/testing/partOf';

const PLOT = 24;
const HERO = 1003;
const SKILL = 1;
const LADDER_PLAN = 24;

beforeAll(() => {
  const { key, data } = JSON.parse(readFileSync('content/tables/HeroChallenge_1.json', 'utf8'));
  const rewards = key.indexOf('rewards');
  // Rows are arrays, so the column is found through `key`. `with` copies each row with an empty
  // reward, which is the input of the last case.
  startPanels({ HeroChallenge_1: { key, data: data.map((row: unknown[]) => row.with(rewards, '')) } });
  catchRequests();
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
});

/**
 * Tells three outcomes apart: 'built on' if the plot shows anything but the empty ground, 'free'
 * if the city data also call it a plot, and 'ground alone' if only the picture is empty. Building
 * 999 must give the last: drawn as ground, but not offered as free.
 */
function cityWith(buildId: number): string {
  const city = BuildData.instance;
  city.clearData();
  city.initData([plotRecord(1, D.BUILD_ID_DA_DIAN), plotRecord(PLOT, buildId)]);
  const map = root.addChild(new HomeMap());
  map.onDisplay();
  const { item } = map.m_mapBuildObj.get(PLOT)!.view;
  map.dispose();
  if (item?.name !== `Build_${D.BUILD_ID_KONG_DI}`) return 'built on';
  return city.getBuildInfoByLandID(PLOT)?.isPlot ? 'free' : 'ground alone';
}

function flagOf(colour: string): string {
  const flag = UiPackage.createComponent('Common/legion_flag')!;
  updateLeginFlag(flag, `1100:1:${colour}`);
  return flag.getChild('lod_sign').color;
}

function headOf(heroID: number): string {
  // Starts with a known hero and then reuses the same component for `heroID`, so a name left over
  // from the first hero would show up in the result.
  const com = ComHero.create({ heroID: HERO }).m_comBase;
  return ComHero.create({ com, heroID }).m_comBase.getChild('text_name').text;
}

function skillAt(skillLv: number): string {
  // Replaces the whole list, so the panel finds just this skill at the level under test.
  LegionData.inst.m_aryLegionSkill = [new LegionSkillData({ skillId: SKILL, skillLv, skillState: 1, skillExp: 0 })];
  const panel = new LegionSkillLevelup();
  panel.onDisplay(partOf({ skillID: SKILL }));
  // Joins the current and the next effect. Level 0 gives ' > Attack +0.8%', because there is no
  // current effect yet.
  const shown = (['text_effect', 'text_next_effect'] as const).map((name) => panel.view.getChild(name).text);
  panel.dispose();
  return shown.join(' > ');
}

function firstStage(): string {
  const window = new GodWillChallenge();
  window.refresh(runActivity(LADDER_PLAN));
  return window.view.getChild('com_tab').getChild('btn_rab1').getChild('text_num').text;
}

// The cases hold functions, not results: this list is evaluated before `beforeAll` has run, when
// the tables are not ready.
it.each([
  ['a plot without a building', () => cityWith(0), 'free'],
  ['an unknown building', () => cityWith(999), 'ground alone'],
  ['a word as colour of a flag', () => flagOf('white-ish'), '#f1d7cf'],
  ['a number as colour of a flag', () => flagOf('1'), '#f1d7cf'],
  ['an unknown hero after a known one', () => headOf(999_999), ''],
  ['a skill without a level', () => skillAt(0), ' > Attack +0.8%'],
  ['a skill beyond the known levels', () => skillAt(99), ' > max'],
  ['a stage without a reward', firstStage, ''],
])('%s keeps nothing shut', (_, draw, shown) => {
  expect(draw()).toBe(shown);
});
