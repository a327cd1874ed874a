import { beforeAll, expect, it } from 'vitest';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import { BagData } from '../items/BagData';
import '../player/testing/player';
import { ShopLogic } from '../shop/ShopLogic';
import { isShown, loadPanelCode, startPanels, viewOf } from '../ui/framework/testing/panels';
import { MessageBox } from '../ui/widgets/MessageBox';
import '../ui/widgets/register';
import { BuildData } from './BuildData';
import { TechLogic } from './TechLogic';
import './register';

const NOW = 1_700_000_000;
const HALL = D.BUILD_ID_DA_DIAN;
const CROPS = 10101;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels({}, { time: NOW, getCurServerTime: () => NOW, getResValue: () => 500, getBaseAttr: () => 0 });
  Object.assign(ManageBasis.classes, { BagData, ShopLogic });
  catchRequests();
});

function build(level: number, end: number): void {
  BuildData.instance.initData([
    {
      playerUid: 7n,
      manorId: HALL,
      buildId: HALL,
      level,
      upgradeEndTime: BigInt(end),
      upgradeQueue: end ? 1 : 0,
      foodSilverLastAcqTime: 0n,
      totalProduceTime: 0n,
      addProsperity: 0n,
      acqResourceNum: 0,
    },
  ]);
}

const research = (techLv: number, end: number): void =>
  TechLogic.recvTech({
    manorTechInfo: {
      techId: CROPS,
      techLv,
      techUpGradeEndTime: end,
      upgradeQueue: end ? 1 : 0,
      addProsperity: 0,
    } as never,
  });

it.each([
  ['an upgrade', { landID: HALL }, build, { manorId: HALL, buildId: HALL, buildLv: 8 }],
  ['a research', { techID: CROPS }, research, { techId: CROPS, techLv: 8 }],
])('%s is finished for gold while it runs, and no other in its place', (_, work, set, request) => {
  const ask = () => {
    set(7, NOW + 9000);
    sent.length = 0;
    openPanel(Idx.BUILD_UPLEVEL_CD_WND, work);
    viewOf(Idx.BUILD_UPLEVEL_CD_WND).getChild('btn_time_free').fireClick();
  };
  const confirm = () => {
    const box = ManageBasis.PanelManage.getPanelById(Idx.COMMON_MESSAGEBOX) as MessageBox;
    [...box.BoxShowMap.values()].at(-1)!.com.getChild('butn_ok_ltx').fireClick();
    return sent;
  };
  ask();
  expect(confirm()).toEqual([[expect.any(Number), expect.objectContaining(request)]]);
  for (const end of [0, NOW + 9999]) {
    ask();
    set(8, end);
    expect(confirm()).toEqual([]);
    world.advance(1000);
    expect(isShown(Idx.COMMON_MESSAGEBOX)).toBe(false);
  }
});
