import { BattleType } from '../../core/BattleType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TowerLogic } from './TowerLogic';
import { type Occupant, isTeam, type TowerTeam } from './towerTeams';

/** Numbers of the two attack buttons in the window that shows a team. */
export enum AttackButton {
  NONE = 0,
  FIRST = 4,
  SECOND = 5,
}

/** Shown for the tower's own teams until the server has sent their values. */
const DEFENDER_STATS = { level: 99, power: 999_999 };

/**
 * Shows a team of the tower in a window. `attackers` is the number of the player's teams that can attack it: the window
 * has a button for each of the first two.
 */
export function viewTowerTeam(occupant: Occupant, layer: number, position: number, attackers: number): void {
  const isPlayer = isTeam(occupant);
  const { level, power } = isPlayer ? occupant : DEFENDER_STATS;
  openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
    nPlayerName: occupant.name,
    nPlayerLv: level,
    nMaxPower: power,
    battleType: BattleType.COMBAT_TYPE_TOWER,
    layer,
    position,
    nShowBtnSelect: lastAttackButton(attackers),
    btn4Obj: attackers > 0,
    btn5Obj: attackers > 1,
    aryMember: isPlayer ? membersOf(occupant) : [],
  });
  // The window shows the heroes of the tower's own teams when the server has sent them.
  if (!isPlayer) TowerLogic.sendCampaignTowerForeverInstanceReq(occupant.instanceId);
}

function lastAttackButton(attackers: number): AttackButton {
  if (!attackers) return AttackButton.NONE;
  return attackers > 1 ? AttackButton.SECOND : AttackButton.FIRST;
}

const membersOf = ({ heroInfo }: TowerTeam) =>
  heroInfo.map(({ id, level, soldierId, star, heroQuality }) => ({
    nHeroID: id,
    nHeroLv: level,
    nArmyID: soldierId,
    nArmyLv: 0,
    nHeroStar: star,
    nHeroHp: 0,
    potential: heroQuality,
  }));
