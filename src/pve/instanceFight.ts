import type { BattleType } from '../core/BattleType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { thenGuideDone } from '../core/guide';
import { Callback } from '../engine/Callback';
import { heroCandidates } from '../hero/teams/heroCandidates';
import type { HeroTeam_Hero } from '../hero/teams/HeroTeam_Hero';
import { VipData } from '../shop/vip/VipData';

interface InstanceFight {
  type: BattleType;
  instId: number;
  /** Power of the enemies. */
  power: number;
  /** Rule for the heroes in the team, and the text that explains it. */
  ban?: string;
  banTip?: string;
  /** Selectable heroes; by default all that the rule admits. */
  heroes?: HeroTeam_Hero[];
  params?: string;
  /** Checked again when the player starts the battle from the team window. */
  canStart?(): boolean;
  /** Called just before the battle is requested. */
  onStart?(): void;
}

/**
 * Opens the team window, and requests the battle when the player has confirmed his team. The modes start their battles
 * this way.
 */
export function setUpFight({
  type,
  instId,
  power,
  ban = '',
  banTip = '',
  heroes,
  params,
  canStart,
  onStart,
}: InstanceFight) {
  const startBattle = () => {
    if (canStart && !canStart()) return;
    onStart?.();
    ManageBasis.classes.CampaginLogic.reqBattleInfo(type, instId, params);
  };
  openPanel(
    PanelManageIdx.HERO_TEAM_WND,
    {
      nFormationID: type,
      nInstID: instId,
      strBan: ban,
      strBanTip: banTip,
      aryHero: heroes ?? heroCandidates(ban),
      nEnemyPower: power,
      hCallback: Callback.of(null, startBattle),
    },
    thenGuideDone(),
  );
}

/** Whether an attempt is left today. If not, offers to buy one. */
export function hasAttempt(purchaseId: number): boolean {
  if (VipData.getSurplusValue(purchaseId) > 0) return true;
  buyAttempts(purchaseId);
  return false;
}

export function buyAttempts(nPurchaseID: number): void {
  openPanel(PanelManageIdx.COMMON_BUY_COUNT, { nPurchaseID });
}
