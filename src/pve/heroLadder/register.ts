/*
 * Registers the windows of both kinds of ladders, a list and a single ladder for each, and offers
 * the next ladder stage as a battle. All of this runs when the module is imported.
 */
import { BattleType } from '../../core/BattleType';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { offerNextBattle } from '../../battle/nextBattles';
import { addPanels } from '../../ui/framework/addPanels';
import { getCountinue, isShowIcon } from './heroLadder';

const { POPUPLAYER } = PanelManageLayer;
const ladder = { resName: ['HeroChallenge', 'Common', 'Head'], parentID: POPUPLAYER };
/**
 * The dynamic import defers loading the window classes until the function is called.
 */
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE,
    _class: 'GodWillChallenge',
    ...ladder,
  },
  {
    name: PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE_TOTAL,
    _class: 'GodWillChallengeTotal',
    ...ladder,
  },
  {
    name: PanelManageIdx.ACTIVITY_TIMELIMIT_ACT,
    _class: 'ActivityTimeLimitActTotal',
    resName: ['Activity', 'HeroChallenge', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.ACTIVITY_TIMELIMIT_ACT_SINGLE,
    _class: 'ActivityTimeLimitAct',
    resName: ['Activity', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
);

// Both callbacks look up the next stage anew, so `start` does nothing if none is left.
offerNextBattle(BattleType.COMBAT_TYPE_SJTZ, { possible: isShowIcon, start: getCountinue });

/**
 * Merges the types of these panels into the shared `PanelTypes` interface.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
