import { beforeAll, expect, it, vi } from 'vitest';
import { activities } from '../../activity/heldActivities';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, line, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiInput } from '../../engine/ui/UiInput';
import { ChatLogic } from '../../social/ChatLogic';
import { SentLine } from '../../social/Drafts';
import { CharData } from '../../player/CharData';
import { decode, Proto } from '../../proto/Proto';
import { childAt, loadPanelCode, pageOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../court/register';
import '../../fieldmap/register';
import '../../hero/register';
import '../../ui/widgets/register';
import '../register';
import { WorldBossData } from '../WorldBossData';
import { AT_WORLD_BOSS, WorldBossLogic } from '../WorldBossLogic';

const KILLER = 1001n;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = line as never;
});

const told = (isOver: boolean) =>
  WorldBossLogic.recvWorldBossInit({
    ...decode('ProtoWorldBoss.WorldBossInitResp', new Uint8Array()),
    worldBossInfo: { bossId: 1002, hpTotal: 100n, surplusHp: isOver ? 0n : 50n, heroId: 91002 },
    winPlayer: isOver
      ? Object.assign(decode('ProtoWorldBoss.WinPlayer', new Uint8Array()), { playerUid: KILLER, name: 'Edador' })
      : undefined,
  });

it.each([
  ['seen', true],
  ['not seen, since the line was down', false],
])('after the last blow of somebody else, %s, the boss is gone and the box is there', (_name, isSeen) => {
  const define = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, WorldBossData.WMAPBoss);
  const now = CharData.time;
  activities.set(1, {
    activityId: 1,
    temActivityDefine: define,
    status: 1,
    startTime: now - 60,
    endTime: now + 3000,
  } as never);
  const data = WorldBossData.inst;
  data.clearData();
  told(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  const view = viewOf(PanelManageIdx.WORLD_BOSS);
  expect([pageOf(view, 'c_status'), pageOf(view, 'c_dead')]).toEqual([1, 1]);
  if (isSeen)
    WorldBossLogic.recvBossBattle(
      Object.assign(decode('ProtoWorldBoss.WorldBossAttackResp', new Uint8Array()), {
        playerUid: KILLER,
        heroId: 1001,
        bossDamage: 50n,
        time: BigInt(Math.ceil(now) + data.ResurrectionTime),
        win: true,
      }),
    );
  told(true);
  world.advance(500);
  expect(pageOf(view, 'c_dead'), 'he falls when he has been struck').toBe(isSeen ? 1 : 0);
  const clock = vi.spyOn(CharData, 'time', 'get');
  for (let second = 1; second <= 12; second++) {
    clock.mockReturnValue(now + second);
    world.advance(1000);
  }
  expect([pageOf(view, 'c_dead'), childAt(view, 'com_box').visible]).toEqual([0, true]);
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.WORLD_BOSS);
  clock.mockRestore();
});

it('whoever is to be revived by itself is revived after every fall, however seldom the page has its turn', () => {
  const data = WorldBossData.inst;
  told(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  data.MyAutoResurre = true;
  data.worldBossInfo!.reviveTime = 30;
  const clock = vi.spyOn(CharData, 'time', 'get');
  for (let minute = 1; minute <= 10; minute++) {
    clock.mockReturnValue(60 * minute);
    world.frame(60_000);
    data.worldBossInfo!.reviveTime = 60 * minute + data.ResurrectionTime;
  }
  const REVIVE = Proto.API.ProtoWorldBoss_WorldBossRevivePlayerReq;
  expect(sent.filter(([code]) => code === REVIVE)).toHaveLength(10);
  clock.mockRestore();
});

it('whoever wants to be revived for gold at every fall reads how far the price rises', () => {
  WorldBossLogic.askAutoBuy();
  const [{ data }] = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  expect(data.content).toMatch(/\b5 gold.*\b50 gold/);
});

it('a line that has not arrived comes back also to whoever is about to write the next one', () => {
  const { platform } = world;
  told(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  const input = childAt<UiInput>(viewOf(PanelManageIdx.WORLD_BOSS), 'text_input');
  input.focus();
  ChatLogic.drafts.comeBack(new SentLine(AT_WORLD_BOSS, 'Strike!'));
  expect([input.focused, platform.editing!.text]).toEqual([true, 'Strike!']);
});
