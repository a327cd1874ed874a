/*
 * Lists the damage rewards and lets the player claim them one by one or all together. `UpData`
 * sorts the rewards, stores them in `rows` and sets the item count, after which `drawReward` fills
 * each row from `rows` by index. A claim only sends a request and changes nothing on the page
 * itself. The page is drawn again when the reply to a claim arrives or the player's own attack is
 * reported, so the claimed state comes from `WorldBossData`.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { WorldBossData } from '../WorldBossData';
import { WorldBossLogic } from '../WorldBossLogic';

const OWN_DAMAGE_TEXT = 912010;
/**
 * Sent in place of a reward's id by the button that claims everything at once.
 */
const ALL_REWARDS = -1;

/** Rewards for reaching certain amounts of damage. */
export class WorldBossRank_Damage extends Page<'AcEvent/com_tab_damage'> {
  private rows: RowOf<typeof TemplateReader.BOSSDAMAGE>[] = [];

  constructor() {
    super('AcEvent/com_tab_damage');
    this.view.getChild('lst_damage').setRenderer(this, this.drawReward);
    this.view.getChild('btn_getR').onClick(this, () => WorldBossLogic.sendWorldBossGetReward(ALL_REWARDS));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.UpData();
    GameEventManager.onMsg(Proto.API.ProtoWorldBoss_WorldBossGetRewardReq, this, this.UpData);
    GameEventManager.on(GameEventType.MY_WorldBossAttack, this, this.UpData);
    return true;
  }

  private isClaimed(id: number): boolean {
    return !!WorldBossData.inst.worldBossInfo?.damageRewardMap.has(id);
  }

  /** Shows the player's damage and the rewards for damage. Claimed rewards are at the end of the list. */
  private UpData(): void {
    const { MyRankAwardData: ownEntry, BossDamageTMArr } = WorldBossData.inst;
    // The claimed flags count as 0 and 1, so unclaimed rewards come first and the id decides
    // within each group: with ids 1 to 4, of which 1 and 2 are claimed, the order is 3, 4, 1, 2.
    // `sort` works in place, so the array taken from `WorldBossData` is itself reordered.
    this.rows = BossDamageTMArr.sort(
      (a, b) => Number(this.isClaimed(a.id)) - Number(this.isClaimed(b.id)) || a.id - b.id,
    );
    const ownDamage = ownEntry ? ComFunConfig.frameValue(ownEntry.damage) : '--';
    this.view.getChild('text_mydamage').text = TemplateReader.getLanguageById2(OWN_DAMAGE_TEXT, ownDamage);
    this.view.getChild('btn_getR').enabled = WorldBossData.inst.IsGetDamageRewards();
    this.view.getChild('lst_damage').numItems = this.rows.length;
  }

  /** Shows an amount of damage, its reward, and a button that claims the reward once the player has done that damage. */
  private drawReward(index: number, row: UiOf<'AcEvent/com_tab_damage.lst_damage_item'>): void {
    const { id, damage, rewards } = this.rows[index];
    const isClaimed = this.isClaimed(id);
    // Without a ranking entry the damage counts as 0 here, although the heading shows '--'. Damage
    // equal to the required amount is enough.
    const ownDamage = WorldBossData.inst.MyRankAwardData?.damage ?? 0;
    const isReached = damage <= ownDamage;
    row.setPage('c_bg', index % 2);
    row.getChild('text_damage').text = ComFunConfig.frameValue(damage);
    fillRewards(row.getChild('lst_rewards'), rewards);
    const button = row.getChild('btn_get');
    const unclaimedText = isReached ? Text.CLAIM : Text.NOT_REACHED;
    button.title = TemplateReader.getLanguageById(isClaimed ? Text.CLAIMED : unclaimedText);
    button.enabled = !isClaimed && isReached;
    // Rows are drawn again after each update and may then stand for another id. The old handler
    // must go first, or a tap could still claim the earlier one.
    button.offAll(this);
    button.onClick(this, () => WorldBossLogic.sendWorldBossGetReward(id));
  }
}
