import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';
import { PalaceLogic } from '../PalaceLogic';
import { ordinaryAndSpecial, type PowerSum, sumName, valueTexts, attributesOfPost } from './powerAttributes';
import { drawPost, levelsOf, type PostSkill, posts, powerRow, showSkill, skillsOf, isHighestLevel } from './powers';
import { PostHolder } from './PostHolder';

/** Pages of the controller `c_active` of a skill. */
enum SkillPage {
  UNLOCKED,
  LOCKED = 5,
}

/**
 * Shows the powers of the posts at court. The power of a post strengthens every player, by his own level in it and by that
 * of the post's holder (see `levelsOf`). A list and two arrows select a post (`choose`); `update` then draws its holder, and
 * the skills and attributes that its power gives. Another window raises the player's own level.
 */
export class PalaceMinsterInforation extends QF_Dialog<'Palace/com_MinisterPower'> {
  private post = 1;
  private skills: PostSkill[] = [];
  private sums: PowerSum[] = [];
  private readonly postHolder = new PostHolder(this.view);

  constructor() {
    super('Palace/com_MinisterPower');
    const { view } = this;
    const list = view.getChild('lis_power');
    list.setRenderer(this, (index: number, row: UiOf<'Palace/power_post'>) => {
      drawPost(index, row);
      row.offAll(this);
      row.onClick(this, () => this.choose(index + 1));
    });
    view.getChild('lis_skill').setRenderer(this, this.drawSkill);
    view.getChild('lis_minister_prop1').setRenderer(this, this.drawSum);
    view.getChild('btn_left').onClick(this, () => this.choose(this.post - 1));
    view.getChild('btn_right').onClick(this, () => this.choose(this.post + 1));
    view
      .getChild('btn_go')
      .onClick(this, () => openPanel(PanelManageIdx.PALACE_MINSTER_INFORMATION_STARUP, { param: String(this.post) }));
    view.getChild('btn_open').onClick(this, () => PalaceLogic.sendeGetMinisterPowerActivate());
    view.getChild('btn_prop_info').onClick(this, () => openPanel(PanelManageIdx.PALACE_MINSTER_INFORMATION_DETAIL));
    view.getChild('btn_player_info').onClick(this, () => {
      const uid = MinisterLogic.inst.getMinisterDataByMinisterID(this.post)?.playerUID;
      if (uid) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid });
    });
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (record?.isBack()) return false;
    super.onDisplay(record);
    this.choose(1);
    for (const type of [GameEventType.PALACE_MINISTER_UPSTAR, GameEventType.MINISTER_LOGIC_UPDATE])
      GameEventManager.on(type, this, this.update);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows a post, and scrolls its skills to the one that is unlocked next. */
  private choose(post: number): void {
    this.post = clamp(post, 1, posts().length);
    this.update();
    const nextSkill = this.skills.filter(({ isOpen }) => isOpen).length;
    if (this.skills.length) this.view.getChild('lis_skill').scrollToView(Math.min(this.skills.length - 1, nextSkill));
  }

  /** Shows the selected post with its holder, and what its power gives at the player's level. */
  private update(): void {
    const { view, post } = this;
    const ids = posts().map(({ id }) => id);
    const list = view.getChild('lis_power');
    list.numItems = ids.length;
    list.selectedIndex = post - 1;
    this.postHolder.draw(post);

    // Each player raises the power of a post for himself, and its holder raises it for all players.
    const { own: ownLevel, holder: holdersLevel, isHolder } = levelsOf(post);
    const level = powerRow(ownLevel);
    view.setPage('c_max1', isHighestLevel(ownLevel));
    view.setPage('c_max2', isHighestLevel(holdersLevel));
    view.setPage('c_state', isHolder);
    view.getChild('text_power_name').text = level?.name ?? '';
    view.getChild('com_star').setPage('c_star', level?.star ?? 0);
    this.skills = skillsOf(post);
    view.getChild('lis_skill').numItems = this.skills.length;
    const [ordinarySums, specialSums] = ordinaryAndSpecial(attributesOfPost(post));
    this.sums = [...ordinarySums, ...specialSums];
    view.getChild('lis_minister_prop1').numItems = this.sums.length;

    // The red dots of the arrows mean that the power of a post in this direction can be raised.
    const hasRedDot = (id: number) => PalaceData.inst.getBaseMinisterPowerRedById(id);
    const leftArrow = view.getChild('btn_left');
    const rightArrow = view.getChild('btn_right');
    leftArrow.visible = post > 1;
    rightArrow.visible = post < ids.length;
    leftArrow.showRedPoint(ids.slice(0, post - 1).some(hasRedDot));
    rightArrow.showRedPoint(ids.slice(post).some(hasRedDot));
    view.getChild('btn_go').showRedPoint(hasRedDot(post));
    view.setPage('c_open', PalaceData.inst.checkMinisterPowerIsOpen());
  }

  private drawSkill(index: number, row: UiOf<'Palace/power_skill'>): void {
    const { power, item, isOpen } = this.skills[index];
    row.setPage('c_active', isOpen ? SkillPage.UNLOCKED : SkillPage.LOCKED);
    row.getChild('txt_mask').text = powerRow(power)?.name ?? '';
    row.setPage('c_arrow', index < this.skills.length - 1);
    ComSlot.setComSlot(row.getChild('slot'), item, true).setOnClick(false);
    row.offAll(this);
    row.onClick(this, () => showSkill(item));
  }

  /**
   * Shows an attribute as "bonus by the player's level (bonus by the holder's level)". If the player holds the post, a
   * further bonus follows, which only he gets.
   */
  private drawSum(index: number, row: UiOf<'Palace/power_line'>): void {
    const sum = this.sums[index];
    const { isHolder } = levelsOf(this.post);
    const [ownBonus = '', bonusForAll = '', bonusForHolder = ''] = valueTexts(sum);
    const inBrackets = (bonus: string) => (bonus ? `(${bonus})` : '');
    row.setPage('c_type', isHolder);
    row.getChild('text_prop').text = sumName(sum);
    row.getChild('text_value1').text = ownBonus;
    row.getChild('text_value2').text = inBrackets(bonusForAll);
    row.getChild('text_value3').text = isHolder ? inBrackets(bonusForHolder) : '';
  }
}
