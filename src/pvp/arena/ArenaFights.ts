import { BattleType } from '../../core/BattleType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { VipLogic } from '../../shop/vip/VipLogic';
import { ArenaData, ATTEMPTS_ALLOWED } from './ArenaData';
import { ArenaLogic } from './ArenaLogic';
import { isFight } from './arenaRules';
import type { RefreshUser } from './RefreshUser';

const { COMBAT_TYPE_JJC: ATTACK } = BattleType;
const BUY_ATTEMPTS_TEXT = 702175;
const BUY_QUESTION_TEXT = 105116;

/** Fights against the opponents in the arena. Each of them needs one of the day's attempts. The player can buy more. */
export class ArenaFights {
  /** The opponent for whom the player is choosing his heroes. */
  private templeuserData: RefreshUser | null = null;

  /** `onStart` is called when a battle begins. */
  constructor(private readonly onStart: () => void) {}

  /**
   * Called when the player wants to fight an opponent. He beats opponents below his own place at once (sweep), and
   * chooses his heroes for a battle against others.
   */
  challenge(user: RefreshUser): void {
    guideDone();
    const hasAttempts = !!VipData.getSurplusValue(ATTACK);
    if (!hasAttempts) {
      this.buyAttempts(user);
      return;
    }

    // The player may have started the fight in the window with the opponent's team.
    ManageBasis.PanelManage.hidePanel(P.COMMON_TEAM_VIEW);
    const isSweep = !isFight(user.ranking, ArenaData.Rank);
    if (isSweep) {
      ArenaLogic.SendCampaignArenaSweep(user.ranking);
      return;
    }

    this.templeuserData = user;
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: ATTACK,
      aryHero: heroCandidates(),
      nEnemyPower: user.power,
      hCallback: Callback.of(this, this.startBattle, [], false),
    });
  }

  /** Called when the player has chosen his heroes. */
  private startBattle(): void {
    const opponent = this.templeuserData;
    if (!opponent) return;
    ManageBasis.classes.CampaginLogic.reqBattleInfo(ATTACK, opponent.ranking, String(opponent.playerUid));
    ArenaData.lastRank = ArenaData.BestRank;
    this.onStart();
  }

  /** Offers to buy attempts. With an opponent, the battle against him starts after the purchase. */
  buyAttempts(opponent: RefreshUser | null = null): void {
    const boughtToday = VipData.getBuyCount(ATTACK);
    const purchasesLeft = VipData.getVipAnyTimes(ATTEMPTS_ALLOWED) - boughtToday;
    if (purchasesLeft <= 0) {
      const hasHighestLimit = ArenaData.getNowTimeHigh();
      prompt(hasHighestLimit ? Text.NO_PURCHASE_LEFT : Text.MORE_WITH_VIP);
      return;
    }
    const price = TemplateReader.getPurchaseCost(ATTACK, boughtToday);
    const buy = () => {
      if (CharData.isShortOfGold(price)) return;
      const fightOpponent = opponent && Callback.of(this, () => this.challenge(opponent));
      VipLogic.sendCampaignTogetherBuyPurchase(ATTACK, fightOpponent);
    };
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(BUY_ATTEMPTS_TEXT),
      // The question closes if this number changes, because the price depends on it.
      about: () => VipData.getBuyCount(ATTACK),
      content: TemplateReader.getLanguageById2(BUY_QUESTION_TEXT, price, purchasesLeft),
      okHandler: Callback.of(null, buy),
    });
  }
}
