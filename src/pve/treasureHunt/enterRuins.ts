import { BattleType } from '../../core/BattleType';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { TEAMS } from './huntRules';
import { InstanceXBLogic } from './InstanceXBLogic';

const STAGE_BEFORE_FIRST_TEXT = 915001;
const FEW_TEAMS_TEXT = 915009;
const SET_TEAMS_TEXT = 915011;

/**
 * Opens the map of ruins, where the player explores them with his three teams (a run). He cannot change the teams
 * during a run, so he is asked first to complete them. `id` must be unlocked by his level.
 */
export function enterRuins(id: number): void {
  const { inst: hunt } = InstanceXBLogic;
  if (!hunt.m_data) return;
  const { curPass: current } = hunt.m_data;
  if (id > current) {
    prompt(STAGE_BEFORE_FIRST_TEXT);
    return;
  }
  // Explored ruins can only be swept.
  if (id < current) return;

  const isRunning = hunt.checkIsInFb();
  const heroCount = hunt.getTeamNum();
  const areTeamsFull = heroCount === TEAMS * MAX_TEAM_HEROES;
  if (isRunning || areTeamsFull) openMap();
  // A run needs at least one hero, so here the player has no choice.
  else if (!heroCount) setHuntTeams();
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(FEW_TEAMS_TEXT, Math.floor(heroCount / MAX_TEAM_HEROES)),
      rightBtn: TemplateReader.getLanguageById(SET_TEAMS_TEXT),
      ...leftButtonAnswer(Text.GO_ON, Callback.of(null, openMap)),
      okHandler: Callback.of(null, setHuntTeams),
    });
}

const openMap = () => openPanel(PanelManageIdx.INSTANCE_XB_TEAM);

/** Opens the window that chooses the heroes of the three teams. */
export function setHuntTeams(): void {
  openPanel(PanelManageIdx.COMMON_BATTLE_TEAM, {
    mapHero: structuredClone(InstanceXBLogic.inst.MapHero),
    BatleType: BattleType.COMBAT_TYPE_XUNBAO,
  });
}
