import type { ComPublicData } from '../../core/ComPublicData';
import { canPay } from '../../core/costs';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { Reply } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showSource } from '../../ui/widgets/costLine';
import { PalaceLogic } from '../PalaceLogic';
import { KING } from '../powerRules';
import { attributesOfPost, NO_GAIN_TEXT, sumName, totalText } from './powerAttributes';
import { drawPost, levelsOf, posts, powerRow, showSkill, skillsOf } from './powers';

/** An attribute at the current and at the next level. */
interface AttributeChange {
  name: string;
  now: string;
  next: string;
}

/** How the next level changes an attribute. The UI controller "c_state" shows the layout with this number. */
enum ChangeKind {
  SAME,
  RISES,
  NEW,
}

/**
 * Window in which the player raises his own level in the power of a post at court, which strengthens him even if
 * another player holds the post. `update` shows what the next level gives and costs. The reply to `raiseLevel` calls
 * `levelReached`, which opens the window with the result.
 */
export class PalaceMinsterInforationStarUp extends QF_Dialog<'Palace/com_MinsterPower_StarUp'> {
  /** Id of the selected post, whose power the player raises. */
  private post = 1;
  /** Price of the next level, as "type:id:count" for each item. */
  m_aryCost: string[] = [];
  /** The attributes that the next level raises. */
  private changes: AttributeChange[] = [];
  /** The skills that `drawSkills` shows, at most two. */
  private skills: string[] = [];

  constructor() {
    super('Palace/com_MinsterPower_StarUp');
    const { view } = this;
    const list = view.getChild('lis_choose');
    list.setRenderer(this, (index: number, row: UiOf<'Palace/power_post'>) => {
      drawPost(index, row);
      row.offAll(this);
      row.onClick(this, () => this.choose(index + 1));
    });
    view.getChild('lis_prop1').setRenderer(this, this.drawChange);
    view.getChild('lis_cost').setRenderer(this, this.drawCost);
    view.getChild('btn_up').onClick(this, this.raiseLevel);
    view.getChild('btn_skill1').onClick(this, () => showSkill(this.skills[0]));
    view.getChild('btn_skill2').onClick(this, () => showSkill(this.skills[1]));
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (record?.isBack()) return false;
    this.choose(Number(record?.param) || 1);
    GameEventManager.on(GameEventType.PALACE_MINISTER_UPSTAR, this, this.levelReached);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private choose(post: number): void {
    this.post = post;
    this.update();
  }

  private levelReached(reply?: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>): void {
    if (reply?.item) {
      const newLevel = reply.ministerPowers[reply.item];
      openPanel(PanelManageIdx.PALACE_MINSTER_INFORMATION_RESULT, { nId: newLevel, lId: newLevel - 1 });
    }
    this.update();
  }

  /** Shows the player's level in the power of the selected post, and what the next level gives and costs. */
  private update(): void {
    const { view, post } = this;
    const list = view.getChild('lis_choose');
    list.numItems = posts().length;
    list.selectedIndex = post - 1;
    const { own: ownLevel } = levelsOf(post);
    const level = powerRow(ownLevel);
    const nextLevel = powerRow(ownLevel + 1);
    const isHighest = !nextLevel;
    const isMinistersPost = post !== KING;
    view.getChild('text_name').text = level?.name ?? '';
    view.getChild('com_star').setPage('c_star', level?.star ?? 0);
    view.setPage('c_type', isMinistersPost);
    view.setPage('c_state', isHighest);
    this.m_aryCost = splitList(nextLevel?.cost);
    this.changes = changesOf(post);
    this.drawSkills();
    view.getChild('lis_cost').numItems = this.m_aryCost.length;
    view.getChild('lis_prop1').numItems = this.changes.length;
  }

  /** Shows the skill that was unlocked last and the one that comes next, or the first two if none is unlocked. */
  private drawSkills(): void {
    const { view } = this;
    const postSkills = skillsOf(this.post);
    const unlocked = postSkills.filter(({ isOpen }) => isOpen).length;
    const lastUnlocked = Math.max(unlocked - 1, 0);
    this.skills = postSkills.slice(lastUnlocked, lastUnlocked + 2).map(({ item }) => item);
    view.setPage('c_infor', this.skills.length > 1);
    (['btn_skill1', 'btn_skill2'] as const).forEach((name, index) => {
      const item = this.skills[index];
      view.getChild(name).visible = !!item;
      if (item) ComSlot.setComSlot(view.getChild(name).getChild('slot'), item, true).setOnClick(false);
    });
  }

  private drawChange(index: number, row: UiOf<'Palace/step_line'>): void {
    const { name, now, next } = this.changes[index];
    row.setPage('c_state', kindOf(this.changes[index]));
    row.getChild('text_prop').text = row.getChild('text_prop1').text = name;
    row.getChild('text_value').text = now;
    row.getChild('text_value1').text = next;
  }

  private drawCost(index: number, row: UiOf<'Palace/power_cost'>): void {
    const cost = this.m_aryCost[index];
    const slot = row.getChild('btn_item');
    ComSlot.setComSlot(slot, cost).setOnClick(false);
    slot.offAll(this);
    slot.onClick(this, () => showSource(cost));
    row.getChild('text_cost').text = ComFunConfig.frameColorCurrItem2(cost);
  }

  private raiseLevel(): void {
    const missing = this.m_aryCost.find((cost) => !canPay(cost));
    if (missing) showSource(missing);
    else PalaceLogic.sendeGetMinisterPowerUp(this.post);
  }
}

function kindOf({ now, next }: AttributeChange): ChangeKind {
  if (now === NO_GAIN_TEXT) return ChangeKind.NEW;
  return now === next ? ChangeKind.SAME : ChangeKind.RISES;
}

/** Attributes of a post's power at the current and at the next level. */
function changesOf(post: number): AttributeChange[] {
  const now = attributesOfPost(post);
  const hasNextLevel = !!powerRow(levelsOf(post).own + 1);
  const next = attributesOfPost(post, hasNextLevel ? 1 : 0);
  return [...next].map(([key, sum]) => ({ now: totalText(now.get(key)), next: totalText(sum), name: sumName(sum) }));
}
