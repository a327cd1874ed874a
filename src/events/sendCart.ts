import { BattleType } from '../core/BattleType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { IsDoubleHours } from './escortDoubleHours';

const NOT_DOUBLED_TEXT = 1128027;

/** Outside the hours with double rewards, asks whether the cart shall set off nevertheless. */
export function confirmSetOff(): void {
  if (IsDoubleHours()) {
    chooseTeam();
    return;
  }
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    content: TemplateReader.getLanguageById(NOT_DOUBLED_TEXT),
    popupID: MessageBoxID.ESCORT_NO_DOUBLE_HOURS,
    okHandler: Callback.of(null, chooseTeam),
  });
}

/** Lets the player choose the escort, without heroes who are still on the road with another cart. Then sends the cart. */
function chooseTeam(): void {
  const cartsOnRoad = EscortData.inst.MyEscortRouteArr.filter(({ estimateTime }) => estimateTime > CharData.time);
  const busyHeroes = cartsOnRoad.flatMap(({ ownHeroIdsStr }) => ownHeroIdsStr.split(',').filter(isHeroUid));
  openPanel(PanelManageIdx.HERO_TEAM_WND, {
    nFormationID: BattleType.COMBAT_TYPE_ESCORT,
    aryHero: heroCandidates('', busyHeroes),
    nCombatBtnLangId: Text.CONFIRM_CHOICE,
    hCallback: Callback.of(null, (team: readonly (number | string)[]) =>
      EscortLogic.sendEscortMarchSetOff(team.filter(isHeroUid).join(',')),
    ),
  });
}

/** False for an empty place in a team, and for the negative number that marks the kind of a march. */
function isHeroUid(uid: number | string): boolean {
  return Number(uid) > 0;
}
