/*
 * Plays one battle in each of several modes through the same requests a client sends, and compares
 * the reply to the mode's info request before and after. Each table entry supplies a battle type,
 * that info request and a `first` step, which must run before the first snapshot because it may
 * change the mode's state. One group of modes must lose nothing when a battle is started but never
 * reported; the other must settle such a battle on the server and send its rewards by mail.
 */
import { expect, it } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { mapRowId } from '../../src/pve/treasureHunt/huntRules';
import type { RequestName } from '../../src/proto/Proto';
import './breakingRanks';
import './endlessTrial';
import './eliteStages';
import './expedition';
import './heroTrials';
import './provingGround';
import './treasureHunt';
import './westernCampaign';
import { heroesOf } from '../heroes/heroes';
import { teamsOf } from '../heroes/teams';
import { attributesOf } from '../player/attributes';
import { bagOf } from '../player/rewards';
import { mailboxOf } from '../social/mailbox';
import { fighter } from '../testing/fighter';

type Lord = ReturnType<typeof fighter>;

interface Mode {
  type: BattleType;
  /**
   * Its whole reply is compared, so it must change after a victory and must not depend on the time
   * of the request.
   */
  info: RequestName;
  /** Prepares the mode and returns its first battle. */
  first(lord: Lord): [instId: number, params?: string];
}

const modes: Record<string, Mode> = {
  'trials of heroes': {
    type: BattleType.COMBAT_TYPE_FB_YXSL,
    info: 'ProtoCampaign_CampaignGetHeroTrialsInfoReq',
    first: () => [101],
  },
  'proving ground': {
    type: BattleType.COMBAT_TYPE_FB_JDZY,
    info: 'ProtoCampaign_CampaignClassicInstanceInfoReq',
    first({ ask }) {
      const { chaptersInfo } = ask('ProtoCampaign_CampaignClassicInstanceInfoReq').reply;
      // The first battle of the first open chapter: chapter 3 gives 301. At least one chapter must
      // be open for a new fighter.
      return [100 * chaptersInfo.find(({ open }) => open)!.id + 1];
    },
  },
  'endless trial': {
    type: BattleType.COMBAT_TYPE_FB_WJSL,
    info: 'ProtoCampaign_CampaignEndlessInfoReq',
    first: () => [1],
  },
  'breaking the ranks': {
    type: BattleType.COMBAT_TYPE_FB_BZLL,
    info: 'ProtoCampaign_CampaignArmyCopyInfoReq',
    first: () => [1],
  },
  'western campaign': {
    type: BattleType.COMBAT_TYPE_ZSXY,
    info: 'ProtoCampaign_CampaignGetFbWestReq',
    first: () => [10101],
  },
};

/** Modes whose battles count even if the player leaves them. */
const binding: Record<string, Mode> = {
  'expedition of valour': {
    type: BattleType.COMBAT_TYPE_FB_YXYZ,
    info: 'ProtoCampaign_CampaignHeroExpeditionInfoReq',
    first: () => [0],
  },
  'treasure hunt': {
    type: BattleType.COMBAT_TYPE_XUNBAO,
    info: 'ProtoCampaign_CampaignExplorationFbReq',
    first({ ask, player }) {
      const team = Object.keys(heroesOf(player)).slice(0, 5).join();
      // The team has to exist before the battle starts, so it is created here from up to five
      // heroes, ahead of the snapshot of the info.
      ask('ProtoCampaign_CampaignExplorationCreTeamReq', { teamArrStr: `${team}:-1:-1` });
      return [2, `${mapRowId(1, 1)},1`];
    },
  },
};

it.each(Object.entries(modes))('%s: a lost connection costs nothing, and a defeat costs only time', (_name, mode) => {
  const lord = fighter();
  const [instId, params = ''] = mode.first(lord);
  const info = () => lord.ask(mode.info).reply;
  const enter = () => lord.ask('ProtoCampaign_CampaignBatValidReq', { type: mode.type, instId, params }).refused;
  const fight = () => lord.fight(mode.type, instId, params);
  // Changes the player's own hero objects in place, so the next battle uses the new values.
  const train = (level: number, star: number) => {
    for (const hero of Object.values(heroesOf(lord.player))) Object.assign(hero, { level, star });
  };
  const before = info();
  // The connection is lost before the client reports the end of the battle.
  expect(enter()).toBeUndefined();
  expect(info()).toEqual(before);
  // A single hero of the lowest level loses the battle.
  train(1, 1);
  teamsOf(lord.player)[mode.type] = `${Object.keys(heroesOf(lord.player))[0]},-1,-1,-1,-1,-1`;
  expect(fight()).toBe(0);
  // Without this the lone hero would also fight the second battle.
  delete teamsOf(lord.player)[mode.type];
  train(100, 10);
  expect(fight()).toBeGreaterThan(0);
  // This also proves that the info reacts to a victory, so the equality after the lost connection
  // means something.
  expect(info()).not.toEqual(before);
});

it.each(Object.entries(binding))(
  '%s: a battle that the player leaves is decided without him, with the same rewards',
  (_name, mode) => {
    const lord = fighter();
    const [instId, params = ''] = mode.first(lord);
    const enter = () => lord.ask('ProtoCampaign_CampaignBatValidReq', { type: mode.type, instId, params });
    const report = () => lord.ask('ProtoCampaign_CampaignBattleCallBackReq', { type: mode.type, instId }).reply;
    // Leaves out the first mail of the list, so that one settled battle yields exactly one entry.
    const goods = () =>
      mailboxOf(lord.player, lord.server.now)
        .mails.slice(1)
        .map(({ rewards }) => rewards);
    const before = lord.ask(mode.info).reply;
    // A copy, since comparing the live objects with themselves could never fail.
    const purse = { ...bagOf(lord.player), ...attributesOf(lord.player) };
    enter();
    // A second start ends the first battle, so its stage is won already.
    expect(enter().refused).toBe(true);
    expect(lord.ask(mode.info).reply).not.toEqual(before);
    expect(goods()).toEqual([expect.stringContaining('3:')]);
    expect({ ...bagOf(lord.player), ...attributesOf(lord.player) }).toEqual(purse);
    // The client that still shows the battle gets its result, but no rewards: these were sent by mail.
    const { star, dropStr } = report();
    expect([star > 0, dropStr]).toEqual([true, '']);
    // The result is handed out once: a second report gets 0 stars and adds no second mail.
    expect([report().star, goods().length]).toEqual([0, 1]);
  },
);
