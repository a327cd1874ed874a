import { sendStoleHero } from '../gameRequests';
import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { dragDrop } from '../../engine/ui/DragDrop';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { canFly, flyRewards } from '../../ui/widgets/flyRewards';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import type { ActivityCopyCardData } from './ActivityCopyCardData';

const DREW_TEXT = 601333;
const DROP_ON_HERO_TEXT = 601334;
const NONE_HELD_TEXT = 601349;
const NO_TAG = '---';
/** Number of records of copied heroes that are shown. */
const MOST_RECORDS = 30;

/**
 * The player drags a blank card (an item) onto another player's hero to get souls of that hero.
 *
 * `carry` starts the drag. A drop on a hero sends a request, and `showWon` shows the souls when the reply arrives.
 * Below the heroes, the records of other players scroll by.
 */
export class ActivityCopyCard extends ActivityWindow<'ActivityGoodFortune/com_getcard'> {
  /** The other player and his heroes. */
  private other!: ActivityCopyCardData;
  private heroes: readonly { defId: number; lv?: number }[] = [];
  /** The hero on whom the player has dropped the card. The reward flies from there. */
  private target: UiComponent | null = null;
  /** Reward that is shown after the presentation of a new hero has closed. */
  private rewardToShow = '';
  /** Index of the record to which the list has scrolled. */
  private shownRecord = 0;

  constructor() {
    super('ActivityGoodFortune/com_getcard', [GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
    const { view } = this;
    const card = view.getChild('com_icon');
    card.draggable = true;
    card.on('dragstart', this, this.carry);
    card.onClick(this, () => this.count || prompt(NONE_HELD_TEXT));
    card.on('dragend', this, (isDroppedOnHero: boolean) => {
      this.showCount(this.count);
      if (!isDroppedOnHero) prompt(DROP_ON_HERO_TEXT);
    });
    view.getChild('btn_demon').onClick(this, this.showHow);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.COPY_CARD_HELP, help));
  }

  /** Shows the heroes whose souls the player can win with a card: one hero of the other player (`type` 1), or all. */
  override onDisplay(record: ActivityCopyCardData): boolean {
    this.other = record;
    const { type, herosingleData: singleHero, heroinfos: allHeroes } = record;
    this.heroes = type && singleHero ? [singleHero] : allHeroes;
    if (!super.onDisplay(record)) return false;
    // The reply to a card that the player has dropped on a hero.
    GameEventManager.onMsg(Proto.API.ProtoActivity_ActivityStoleHeroReq, this, (souls) => this.showWon(String(souls)));
    // The presentation of a new hero has closed.
    GameEventManager.on(GameEventType.COMMON_HERO_SHOW_HIDE, this, () => {
      if (this.rewardToShow) showRewards(this.rewardToShow);
      this.rewardToShow = '';
    });

    // Explains the drag when the player sees a single hero, or the list, for the first time.
    const seenKey = `copyCard${type + 1}`;
    const hasSeenExplanation = !!GameLocalStorage.getJSON(seenKey);
    if (!hasSeenExplanation) {
      GameLocalStorage.setJSON(seenKey, type + 1);
      this.showHow();
    }
    return true;
  }

  /** Plays an animation in which a finger drags the card onto a hero. Until it ends, the window ignores taps. */
  private showHow(): void {
    const { view } = this;
    const finger = view.getChild('img_finger');
    finger.visible = true;
    this.touchable = false;
    view.getTransition('ani_guidelist').play(
      Callback.of(this, () => {
        finger.visible = false;
        this.touchable = true;
      }),
    );
  }

  /**
   * Called when the window opens and after each change: draws the player's cards, the heroes on whom he can drop a
   * card, and the latest records of copied heroes.
   */
  refresh({ resultInfo: { stoleRecord: records } }: ActivityInfo): void {
    const { view } = this;
    // Type 1 shows a single hero, with another layout.
    view.setPage('c1', this.other.type);
    view.getChild('com_icon').getChild('icon').url = ResConfig.getUItemIconUrl(this.card);
    view.getChild('text_card').text = itemRow(this.card)?.name ?? '';
    // While a card is dragged, it is already missing in the number.
    if (!dragDrop.dragging) this.showCount(this.count);

    const heroList = view.getChild('lis_hero');
    heroList.itemRenderer = (index: number, slot: UiComponent) => this.drawHero(slot, this.heroes[index]);
    heroList.numItems = this.heroes.length;

    const recordList = view.getChild('lis_player');
    recordList.setRenderer(this, (index: number, item: UiOf<'ActivityGoodFortune/com_getcard.lis_player_item'>) => {
      item.getChild('text_desc').text = lineOf(records[index]);
    });
    recordList.numItems = Math.min(records.length, MOST_RECORDS);
  }

  /** Item id of the card. */
  private get card(): number {
    return Number(this.binding.activity?.temActivityDefine.itemid);
  }

  private get count(): number {
    return CharData.getResValue(this.card);
  }

  /** Draws a hero of the other player. A card that is dropped on the hero brings souls of him. */
  private drawHero(slot: UiComponent, { defId, lv = 0 }: { defId: number; lv?: number }): void {
    ComSlot.setComSlot(slot, `${ComSlot.HERO}:${defId}:${lv}`).setOnClick(false);
    slot.name = `hero_${defId}`;
    slot.offAll(this);
    slot.on('drop', this, () => {
      dragDrop.accept();
      this.target = slot;
      sendStoleHero(this.other.uid, defId);
    });
  }

  /** The list of records scrolls by one line every second. */
  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const recordList = this.view.getChild('lis_player');
    this.shownRecord = recordList.numItems ? (this.shownRecord + 1) % recordList.numItems : 0;
    recordList.scrollToView(this.shownRecord, true, true);
  }

  /** The player drags a copy of the card, so that the card itself stays in its place. */
  private carry(): void {
    const card = this.view.getChild('com_icon');
    card.stopDrag();
    if (!this.count) return;
    this.showCount(this.count - 1);
    dragDrop.start(card, card.getChild('icon').url, this.card);
  }

  /** Shows the number of cards that are left. A single card has a red dot instead of a number. */
  private showCount(cardsLeft: number): void {
    const card = this.view.getChild('com_icon');
    const hasCards = this.count > 0;
    card.setPage('state', hasCards);
    card.showRedPoint(cardsLeft === 1);
    card.getChild('lbl_tips').visible = cardsLeft !== 1;
    card.getChild('lbl_tips').title = String(cardsLeft);
  }

  /** Shows what a card has brought. A new hero is presented in a window of his own before the reward is shown. */
  private showWon(reward: string): void {
    if (canFly([reward])) flyRewards([reward], () => this.target ?? this.view.getChild('com_icon'));
    else this.rewardToShow = reward;
  }
}

/** Text for a copied hero, from "legion tag,player,hero id". The player's name may contain commas. */
export function lineOf(record: string): string {
  const fields = record.split(',');
  const legionTag = fields[0];
  const playerName = fields.slice(1, -1).join(',');
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, Number(fields.at(-1)));
  const quality = hero?.potential ?? 0;
  const color = SysGameConfig.HERO_RANK_COLOR[quality + 1];
  return TemplateReader.getLanguageById2(
    DREW_TEXT,
    legionTag === NO_TAG ? '' : `[${legionTag}]`,
    playerName,
    ComFunConfig.frameColor(ComFunConfig.zZTranslate(quality), color),
    ComFunConfig.frameColor(hero?.name ?? '', color),
  );
}
