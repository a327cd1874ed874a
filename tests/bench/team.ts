import { openPanel } from '../../src/core/openPanel';
import '../../src/app/features';
import { readFileSync } from 'node:fs';
import { BattleType } from '../../src/core/BattleType';
import { ManageBasis } from '../../src/core/ManageBasis';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import type { UiList } from '../../src/engine/ui/UiList';
import { CampData } from '../../src/hero/troops/CampData';
import { HeroData } from '../../src/hero/heroes/HeroData';
import { CharData } from '../../src/player/CharData';
import { decode } from '../../src/proto/Proto';
import { PanelManage } from '../../src/ui/framework/PanelManage';
import { loadPanelCode, startPanels } from '../../src/ui/framework/testing/panels';
import { measure } from './measure';
import { partOf } from '../../src/core/testing/partOf';

const MOST = { heroes: 200, troops: 60 };
const FEW = { heroes: 20, troops: 6 };
const FIRST_HERO = 5001;
const FIRST_TROOP = 5001;

/** The table with `count` additional rows, which are copies of its first rows. */
function withMoreRows(name: string, firstId: number, count: number): { key: string[]; data: unknown[][] } {
  const table = JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8')) as { key: string[]; data: unknown[][] };
  const models = table.data.slice(0, 5);
  return {
    key: table.key,
    data: [
      ...table.data,
      ...Array.from({ length: count }, (_, i) => [firstId + i, ...models[i % models.length].slice(1)]),
    ],
  };
}

function giveHeroes({ heroes, troops }: typeof MOST): void {
  HeroData.clearData();
  CampData.inst.clearData();
  for (let i = 0; i < troops; i++) {
    CampData.inst.setArmy(
      Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), {
        soldierUid: BigInt(i + 1),
        soldierId: FIRST_TROOP + i,
        lv: 1,
        star: 1,
      }),
    );
  }
  for (let i = 0; i < heroes; i++) {
    HeroData.setHeroProp(
      Object.assign(decode('ProtoHero.HeroInfo', new Uint8Array()), {
        heroUid: BigInt(i + 1),
        defId: FIRST_HERO + i,
        lv: 20,
        star: 4,
        rank: 2,
        sk1Lv: 20,
        sk2Lv: 20,
        power: BigInt(9000 + i),
        itArmy: i < troops ? FIRST_TROOP + i : 0,
      }),
    );
  }
}

export async function run(): Promise<string[]> {
  await loadPanelCode();
  const world = startPanels({
    Hero: withMoreRows('Hero', FIRST_HERO, MOST.heroes),
    Army: withMoreRows('Army', FIRST_TROOP, MOST.troops),
  });
  ManageBasis.CharData = CharData;
  ManageBasis.GameSocket = partOf({ sendMsg: () => false });
  const { files } = world.platform;
  world.platform.files = (url) => files(url) ?? (url.endsWith('.png') ? new Uint8Array(1) : null);
  const open = () => {
    openPanel(PanelManageIdx.HERO_TEAM_WND, { nFormationID: BattleType.COMBAT_TYPE_ZX });
    world.frame();
  };
  const close = () => PanelManage.inst.hidePanel(PanelManageIdx.HERO_TEAM_WND);
  const measureReopening = (size: typeof MOST) => {
    giveHeroes(size);
    open();
    close();
    return measure(() => {
      open();
      close();
    });
  };
  const few = measureReopening(FEW);
  const many = measureReopening(MOST);
  open();
  const list = PanelManage.inst.getPanelById(PanelManageIdx.HERO_TEAM_WND)!.m_comBase!.findChild('list_hero') as UiList;
  const pane = list.scrollPane!;
  let longest = 0;
  for (let x = 0; x <= pane.maxX; x += 60) {
    const start = performance.now();
    pane.setPosX(x);
    world.frame();
    longest = Math.max(longest, performance.now() - start);
  }
  return [
    `the team window opens again in ${few.toFixed(1)} ms with 20 heroes and 6 troop types, in ${many.toFixed(1)} ms with 200 and 60`,
    `the longest frame while its list of ${list.numItems} heroes scrolls by: ${longest.toFixed(1)} ms of script`,
  ];
}
