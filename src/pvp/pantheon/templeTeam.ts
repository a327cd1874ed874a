import { BattleType } from '../../core/BattleType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { HeroData } from '../../hero/heroes/HeroData';
import { BanLogic } from '../../hero/teams/BanLogic';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';

/** A row of the table of temples. `limite` is the rule that the heroes of a team must meet, and `describe` its text. */
type TempleRow = RowOf<typeof TemplateReader.PANTHEON> | undefined;

/** Whether the player's saved team meets the rule of a temple. He may have formed it for another one. */
export function isTeamAllowed(temple: TempleRow): boolean {
  const { heroIdArr } = PantheonData.inst;
  const rule = temple?.limite;
  return heroIdArr.length > 0 && (!rule || new BanLogic(rule).checkTeam(heroIdArr, null, true));
}

/**
 * Opens the window in which the player chooses his team from the heroes that a temple admits. With `attacks`, the
 * search for an opponent starts as soon as he has chosen.
 */
export function openTempleTeam(temple: TempleRow, { attacks }: { attacks: boolean }): void {
  const toId = (uid: string) => (Number(uid) > 0 ? HeroData.HeroUidToId(Number(uid)) : 0);
  const savedTeam = splitList(PantheonData.inst.heroUidStr).map(toId);
  const preselection = savedTeam.length ? { strSpecifiedDefaultHero: savedTeam.join(',') } : {};
  openPanel(P.HERO_TEAM_WND, {
    nFormationID: BattleType.COMBAT_TYPE_PANTHEON,
    aryHero: heroCandidates(temple?.limite),
    nCombatBtnLangId: Text.CONFIRM_CHOICE,
    strBan: temple?.limite ?? '',
    strBanTip: temple?.describe ?? '',
    ...preselection,
    hCallback: Callback.of(null, (uids: number[]) => PantheonLogic.sendEmbattle(uids.join(','), attacks)),
  });
}
