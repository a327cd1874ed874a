import type { BattleType } from '../core/BattleType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { thenGuideDone } from '../core/guide';
import { Callback } from '../engine/Callback';
import { heroCandidates } from '../hero/teams/heroCandidates';
import type { HeroTeam_Hero } from '../hero/teams/HeroTeam_Hero';
import { VipData } from '../shop/VipData';

interface InstanceFight {
  type: BattleType;
  instId: number;
  /** Of the enemies. */
  power: number;
  /** Whom the stage admits, and how it says so. */
  ban?: string;
  banTip?: string;
  /** Candidates when not all heroes are free and well. */
  heroes?: HeroTeam_Hero[];
  params?: string;
  /** Asked once more when the team is set up. */
  mayBegin?(): boolean;
  /** Runs when the player sets out. */
  begun?(): void;
}

/** The way into the battles of all modes: the team is set up and saved, then the server is asked for the battle. */
export function setUpFight(planned: InstanceFight) {
  const { type, instId, power, ban = '', banTip = '', heroes, params, mayBegin, begun } = planned;
  const fight = () => {
    if (mayBegin && !mayBegin()) return;
    begun?.();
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
      hCallback: Callback.of(null, fight),
    },
    thenGuideDone(),
  );
}

/** Whether an attempt of today is left; if not, the player can buy one. */
export function hasAttempt(purchaseId: number): boolean {
  if (VipData.getSurplusValue(purchaseId) > 0) return true;
  buyAttempts(purchaseId);
  return false;
}

export function buyAttempts(nPurchaseID: number): void {
  openPanel(PanelManageIdx.COMMON_BUY_COUNT, { nPurchaseID });
}
