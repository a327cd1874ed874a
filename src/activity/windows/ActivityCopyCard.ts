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
import { ActivityLogic } from '../ActivityLogic';
import { ActivityWindow } from '../ActivityWindow';
import type { ActivityCopyCardData } from './ActivityCopyCardData';

const DREW_TEXT = 601333;
const DROP_ON_HERO_TEXT = 601334;
const NONE_HELD_TEXT = 601349;
const NO_TAG = '---';
const NEWEST = 30;

/** The player drags a blank card (an item) onto another player's hero to get souls of that hero. */
export class ActivityCopyCard extends ActivityWindow<'ActivityGoodFortune/com_getcard'> {
  private other!: ActivityCopyCardData;
  private heroes: readonly { defId: number; lv?: number }[] = [];
  private target: UiComponent | null = null;
  /** Reward that is shown after the presentation of a new hero has closed. */
  private waiting = '';
  private line = 0;

  constructor() {
    super('ActivityGoodFortune/com_getcard', [GameEventType.ACTIVITY_RESULTINFO_UPDATE]);
    const { view } = this;
    const card = view.getChild('com_icon');
    card.draggable = true;
    card.on('dragstart', this, this.carry);
    card.onClick(this, () => this.count || prompt(NONE_HELD_TEXT));
    card.on('dragend', this, (isTaken: boolean) => {
      this.showCount(this.count);
      if (!isTaken) prompt(DROP_ON_HERO_TEXT);
    });
    view.getChild('btn_demon').onClick(this, this.showHow);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(Text.COPY_CARD_HELP, help));
  }

  override onDisplay(record: ActivityCopyCardData): boolean {
    this.other = record;
    this.heroes = record.type && record.herosingleData ? [record.herosingleData] : record.heroinfos;
    if (!super.onDisplay(record)) return false;
    GameEventManager.onMsg(Proto.API.ProtoActivity_ActivityStoleHeroReq, this, (reward) => this.won(String(reward)));
    GameEventManager.on(GameEventType.COMMON_HERO_SHOW_HIDE, this, () => {
      if (this.waiting) showRewards(this.waiting);
      this.waiting = '';
    });
    const key = `copyCard${record.type + 1}`;
    if (!GameLocalStorage.getJSON(key)) {
      GameLocalStorage.setJSON(key, record.type + 1);
      this.showHow();
    }
    return true;
  }

  private get card(): number {
    return Number(this.binding.activity?.temActivityDefine.itemid);
  }

  private get count(): number {
    return CharData.getResValue(this.card);
  }

  refresh({ resultInfo: { stoleRecord } }: ActivityInfo): void {
    const { view } = this;
    view.setPage('c1', this.other.type);
    view.getChild('com_icon').getChild('icon').url = ResConfig.getUItemIconUrl(this.card);
    view.getChild('text_card').text = itemRow(this.card)?.name ?? '';
    if (!dragDrop.dragging) this.showCount(this.count);
    const heroes = view.getChild('lis_hero');
    heroes.itemRenderer = (index: number, slot: UiComponent) => {
      const { defId, lv = 0 } = this.heroes[index];
      ComSlot.setComSlot(slot, `${ComSlot.HERO}:${defId}:${lv}`).setOnClick(false);
      slot.name = `hero_${defId}`;
      slot.offAll(this);
      slot.on('drop', this, () => {
        dragDrop.accept();
        this.target = slot;
        ActivityLogic.sendStoleHero(this.other.uid, defId);
      });
    };
    heroes.numItems = this.heroes.length;
    const lines = view.getChild('lis_player');
    lines.setRenderer(this, (index: number, item: UiOf<'ActivityGoodFortune/com_getcard.lis_player_item'>) => {
      item.getChild('text_desc').text = lineOf(stoleRecord[index]);
    });
    lines.numItems = Math.min(stoleRecord.length, NEWEST);
  }

  /** The list of records scrolls by one line every second. */
  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const lines = this.view.getChild('lis_player');
    this.line = lines.numItems ? (this.line + 1) % lines.numItems : 0;
    lines.scrollToView(this.line, true, true);
  }

  private showCount(count: number): void {
    const card = this.view.getChild('com_icon');
    card.setPage('state', this.count ? 1 : 0);
    card.showRedPoint(count === 1);
    card.getChild('lbl_tips').visible = count !== 1;
    card.getChild('lbl_tips').title = String(count);
  }

  private carry(): void {
    const card = this.view.getChild('com_icon');
    card.stopDrag();
    if (!this.count) return;
    this.showCount(this.count - 1);
    dragDrop.start(card, card.getChild('icon').url, this.card);
  }

  private won(reward: string): void {
    if (canFly([reward])) flyRewards([reward], () => this.target ?? this.view.getChild('com_icon'));
    else this.waiting = reward;
  }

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
}

/** Text for a copied hero, from "legion tag,player,hero id". The player's name may contain commas. */
export function lineOf(record: string): string {
  const fields = record.split(',');
  const tag = fields[0];
  const hero = TemplateReader.getTemplateById(TemplateReader.HERO, Number(fields.at(-1)));
  const name = fields.slice(1, -1).join(',');
  const color = SysGameConfig.HERO_RANK_COLOR[(hero?.potential ?? 0) + 1];
  return TemplateReader.getLanguageById2(
    DREW_TEXT,
    tag === NO_TAG ? '' : `[${tag}]`,
    name,
    ComFunConfig.frameColor(ComFunConfig.zZTranslate(hero?.potential ?? 0), color),
    ComFunConfig.frameColor(hero?.name ?? '', color),
  );
}
