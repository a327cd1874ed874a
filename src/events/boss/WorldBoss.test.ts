/*
 * Checks the boss's window by passing hand-made replies to `WorldBossLogic`, running frames of a
 * headless world, and reading which pages the window shows. Smaller tests cover the hero's
 * animation, the price question and a lost chat line. The tests share one world, one
 * `WorldBossData`, the `activities` map and the list of sent requests, so their order matters: the
 * revival and chat tests set no activity and find the one stored before them.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { activities } from '../../activity/heldActivities';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, connection, sent } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import type { UiInput } from '../../engine/ui/UiInput';
import { ChatLogic } from '../../social/ChatLogic';
import { SentMessage } from '../../social/Drafts';
import { CharData } from '../../player/CharData';
import { decode, Proto } from '../../proto/Proto';
import type { GameAniBase } from '../../ui/framework/GameAniBase';
import { childAt, loadPanelCode, pageOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../court/register';
import '../../fieldmap/register';
import '../../hero/register';
import '../../ui/widgets/register';
import '../register';
import { WorldBossData } from '../WorldBossData';
import { WorldBossLogic } from '../WorldBossLogic';
import { WorldBossHero } from './WorldBossHero';
import { AT_WORLD_BOSS } from './bossChat';
import { askAutoBuy } from './askAutoBuy';
import { partOf } from '../../core/testing/partOf';
import { HeroId } from '../../core/testing/ids';

const KILLER = 1001n;
let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = connection;
});

/**
 * Decoding zero bytes gives a reply with default fields, of which only those that matter here are
 * replaced. Health and winner change together: 50 of 100 without a winner, or 0 with `KILLER`.
 */
const receiveBoss = (isOver: boolean) =>
  WorldBossLogic.recvWorldBossInit({
    ...decode('ProtoWorldBoss.WorldBossInitResp', new Uint8Array()),
    worldBossInfo: { bossId: 1002, hpTotal: 100n, surplusHp: isOver ? 0n : 50n, heroId: 91002 },
    winPlayer: isOver
      ? Object.assign(decode('ProtoWorldBoss.WinPlayer', new Uint8Array()), { playerUid: KILLER, name: 'Edador' })
      : undefined,
  });

it.each([
  ['seen on the screen', true],
  ['missed while disconnected', false],
])('when another player has killed the boss (%s), the boss disappears and the box appears', (_name, isSeen) => {
  const define = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, WorldBossData.WMAPBoss);
  const now = CharData.time;
  activities.set(
    1,
    partOf({
      activityId: 1,
      temActivityDefine: define,
      status: 1,
      startTime: now - 60,
      endTime: now + 3000,
    }),
  );
  const data = WorldBossData.inst;
  // The first case leaves a killed boss in the shared data. Without clearing, the second would not
  // begin with a living one.
  data.clearData();
  receiveBoss(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  const view = viewOf(PanelManageIdx.WORLD_BOSS);
  // Page 1 of `c_dead` stands for the living boss. Page 0 appears both before the fight and after
  // his death.
  expect([pageOf(view, 'c_status'), pageOf(view, 'c_dead')]).toEqual([1, 1]);
  // `time` is the end of the attacker's waiting time, so adding `ResurrectionTime` makes the
  // attack begin at `now`, rounded up. The rounding is needed because `BigInt` throws on a
  // fraction. In the other case no attack is reported, and only the final state arrives.
  if (isSeen)
    WorldBossLogic.recvBossBattle(
      Object.assign(decode('ProtoWorldBoss.WorldBossAttackResp', new Uint8Array()), {
        playerUid: KILLER,
        heroId: HeroId.LEANDROS,
        bossDamage: 50n,
        time: BigInt(Math.ceil(now) + data.ResurrectionTime),
        win: true,
      }),
    );
  // The news of the death arrives while the hero is still on his way. If the attack was reported,
  // the window must wait for the blow; otherwise there is nothing to wait for, and the boss goes
  // at once.
  receiveBoss(true);
  world.advance(500);
  expect(pageOf(view, 'c_dead'), 'the boss falls only after the blow was shown').toBe(isSeen ? 1 : 0);
  const clock = vi.spyOn(CharData, 'time', 'get');
  // Server time and the world's frames advance together, one second per step. The hero can thus
  // run and strike, and the boss can then lie for 800 ms and fade for another 800 ms before the
  // last check.
  for (let second = 1; second <= 12; second++) {
    clock.mockReturnValue(now + second);
    world.advance(1000);
  }
  expect([pageOf(view, 'c_dead'), childAt(view, 'com_box').visible]).toEqual([0, true]);
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.WORLD_BOSS);
  // Otherwise the later tests would keep reading a server time frozen at `now + 12`.
  clock.mockRestore();
});

it('a hero strikes the boss again and again, but falls only once', () => {
  const hero = new WorldBossHero();
  const { figure } = hero as unknown as { figure: GameAniBase };
  const isRepeated = (behavior: number) => {
    hero.show(behavior, BattleConfig.DIR_RIGHT);
    return figure.loop;
  };
  // The same hero first strikes and then falls, so `show` must also switch the repetition off
  // again, not only on.
  expect([BattleConfig.UNIT_BEHAVIOR_ATTACK, BattleConfig.UNIT_BEHAVIOR_DEAD].map(isRepeated)).toEqual([true, false]);
});

it('the dark shape of the awaited boss comes alive when the fight begins', () => {
  const define = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, WorldBossData.WMAPBoss);
  const { time: now } = CharData;
  const activity = { activityId: 1, temActivityDefine: define, status: 0, startTime: now + 60, endTime: now + 3000 };
  activities.set(1, partOf(activity));
  WorldBossData.inst.clearData();
  receiveBoss(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  const view = viewOf(PanelManageIdx.WORLD_BOSS);
  expect([pageOf(view, 'c_status'), pageOf(view, 'c_dead')]).toEqual([0, 0]);
  // No reply follows this change, so the window has to notice the start of the fight by itself
  // while the frames run.
  Object.assign(activity, { status: 1, startTime: now });
  world.advance(500);
  expect([pageOf(view, 'c_status'), pageOf(view, 'c_dead')]).toEqual([1, 1]);
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.WORLD_BOSS);
});

it('automatic revival works after every defeat, even if the browser updates the page only once a minute', () => {
  const data = WorldBossData.inst;
  receiveBoss(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  data.MyAutoResurre = true;
  data.worldBossInfo!.reviveTime = 30;
  const clock = vi.spyOn(CharData, 'time', 'get');
  // Each pass is one long frame in which the revival is already due: at 60 the time 30 has passed,
  // and one request is expected. The new `reviveTime` then acts as the next defeat. It must be
  // over by the next pass, so this works only while `ResurrectionTime` is at most a minute.
  for (let minute = 1; minute <= 10; minute++) {
    clock.mockReturnValue(60 * minute);
    world.frame(60_000);
    data.worldBossInfo!.reviveTime = 60 * minute + data.ResurrectionTime;
  }
  const REVIVE = Proto.API.ProtoWorldBoss_WorldBossRevivePlayerReq;
  // Exactly ten, so a repeated request for one defeat fails as well as a forgotten one. The list
  // is not emptied first, so a revival requested by an earlier test would also count.
  expect(sent.filter(([code]) => code === REVIVE)).toHaveLength(10);
  clock.mockRestore();
});

it('before paid automatic revival is switched on, the player sees the current and the highest price', () => {
  askAutoBuy();
  const [{ data }] = ManageBasis.PanelManage.getPanelById(PanelManageIdx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  // The `\b` keeps 15 from passing as 5, or 150 as 50. The current price must come first, and both
  // must stand on one line, because `.` does not match a line break.
  expect(data.content).toMatch(/\b5 gold.*\b50 gold/);
});

it('a chat line that was not delivered returns to the input field, even if the field has the focus', () => {
  const { platform } = world;
  receiveBoss(false);
  openPanel(PanelManageIdx.WORLD_BOSS);
  world.advance(500);
  const input = childAt<UiInput>(viewOf(PanelManageIdx.WORLD_BOSS), 'text_input');
  // The focus must come before the failed message, since the test is about a field that is being
  // edited. The text is therefore read from `platform.editing`, and the focus must survive.
  input.focus();
  ChatLogic.drafts.notArrived(new SentMessage(AT_WORLD_BOSS, 'Strike!'));
  expect([input.focused, platform.editing!.text]).toEqual([true, 'Strike!']);
});
