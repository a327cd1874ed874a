import { Text } from '../core/texts';
import { BagData } from '../items/BagData';
import { Callback } from '../engine/Callback';
import { HeroTeamLogic } from '../hero/teams/HeroTeamLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { RechargeTab } from '../core/RechargeTab';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { costOf, revivalLimit, revivalPlan } from './revivals';
import { itemRow } from '../items/itemRow';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { report } from '../engine/report';

const HIGHER_VIP_REVIVES_TEXT = 503019;

/**
 * Revives troop groups that have fallen in a city war. Each revival costs items, and the number of revivals of a group in one
 * war is limited by the player's VIP level.
 */
export class GroupRevivals {
  /** How often a group can be revived in one war, and whether a higher VIP level allows more. */
  m_nMaxRebirthValue = 0;
  private m_isUplevelVIP = false;
  private readonly m_nCostItemID = numberSetting(Setting.REVIVE_ITEM);
  private readonly m_aryCost = TemplateReader.getGameConfig(Setting.REVIVAL_PRICES);

  /** `fallenGroups`: returns the groups that have fallen in the war. `onRevived`: called when groups are revived. */
  constructor(
    private readonly fallenGroups: () => PlayerGroupsItemData[],
    private readonly onRevived: () => void,
  ) {}

  get itemName(): string {
    return itemRow(this.m_nCostItemID)?.name ?? '';
  }

  get itemCount(): number {
    return BagData.inst.getItemNum(this.m_nCostItemID);
  }

  /** Finds out how often a group can be revived in battles of this type. */
  updateLimit(battleType: number): void {
    const isKnown = !!TemplateReader.getTemplateById(TemplateReader.FORMATION, battleType);
    if (!isKnown) report(`CommonGroupDispatch: no battle type ${battleType}`);
    const { most, canGrow } = revivalLimit(battleType);
    this.m_nMaxRebirthValue = most;
    this.m_isUplevelVIP = canGrow;
  }

  /**
   * Whether a fallen group can be revived: the player has enough items, and a revival is left or would be allowed at a
   * higher VIP level.
   */
  canRevive(group: PlayerGroupsItemData): boolean {
    const hasRevivalsLeft = group.getRebirthValue() < this.m_nMaxRebirthValue;
    const canPay = this.itemCount >= costOf(group, this.m_aryCost);
    return canPay && (hasRevivalsLeft || this.m_isUplevelVIP);
  }

  /** Revives a fallen group for items. If the player cannot, shows him how to get items or more revivals. */
  revive(group: PlayerGroupsItemData): void {
    const cost = costOf(group, this.m_aryCost);
    const hasNoRevivalsLeft = group.getRebirthValue() >= this.m_nMaxRebirthValue;
    if (hasNoRevivalsLeft) {
      this.offerVip();
      return;
    }
    if (this.itemCount < cost) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.m_nCostItemID, demandNum: cost });
      return;
    }
    // The window may now close by itself, when the reply has updated the group.
    this.onRevived();
    HeroTeamLogic.sendRebirth('', group.getCityID(), [group.nBattleUID]);
  }

  /** Tells the player that a higher VIP level allows more revivals, unless he has the highest number already. */
  private offerVip(): void {
    if (!this.m_isUplevelVIP) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(HIGHER_VIP_REVIVES_TEXT),
      rightBtn: TemplateReader.getLanguageById(Text.LOOK_AT_VIP),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
    });
  }

  /** The fallen groups that the player's items can revive, and what they cost together. */
  private get planRevivals() {
    return revivalPlan(this.fallenGroups(), this.itemCount, this.m_nMaxRebirthValue, this.m_aryCost);
  }

  /** Asks the player whether to revive all fallen groups that his items can pay for. */
  onClickRebirthAll(): void {
    const { groups, total } = this.planRevivals;
    // The button is disabled without enough items, so only the limit of revivals can be the reason.
    const isLimitReached = !groups.length;
    if (isLimitReached) {
      this.offerVip();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      // The question closes when the price changes.
      about: () => this.planRevivals.total,
      content: TemplateReader.getLanguageById(Text.REVIVE_ALL, [total, this.itemName]),
      okHandler: Callback.of(this, this.onMBClickRebirthAll),
    });
  }

  /**
   * Called when the player confirms that all fallen groups are revived. Chooses the groups again, because groups and
   * items may have changed since the question opened.
   */
  private onMBClickRebirthAll(): void {
    const { groups } = this.planRevivals;
    if (!groups.length) return;
    // The window may now close by itself, when the reply has updated the groups.
    this.onRevived();
    HeroTeamLogic.sendRebirth(
      '',
      groups[0].getCityID(),
      groups.map((group) => group.nBattleUID),
    );
  }
}
