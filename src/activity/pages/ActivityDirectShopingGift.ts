import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList, splitPlaces } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { PackChoices } from '../../ui/widgets/PackChoices';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { firstRows, isOnSale } from '../activityRows';
import { WAITING } from '../ActivityItemInfo';
import { stateOf } from '../rowStates';
import { drawSaleButton, formerPriceOf } from '../stateButton';

type Item = UiOf<'TimeDirect/TimeDirect.lst_item_item'>;
type Pack = RowOf<'TimeDirect_1'>;

const LEFT_TEXT = 1106023;
const HERO_DIGITS = 4;
const TROOP_DIGITS = 3;

enum Picture {
  NONE,
  BEING,
  BEAST,
  TACTIC,
}

/** Packs that are on sale for a limited time. In some of them, the player can choose a part of the contents. */
export class ActivityDirectShopingGift extends ActivityPage<'TimeDirect/TimeDirect'> {
  protected override readonly background = 'armoury';
  protected override readonly hero = 1205;
  private m_tabName = '';
  /** Number of times that the page was opened. A pack with several pictures shows another one each time. */
  private m_OpenIdx = -1;
  private m_aryShowItem: number[] = [];
  private readonly choices = new PackChoices();

  constructor() {
    super('TimeDirect/TimeDirect');
  }

  override onDisplay(record: ActivityParam): boolean {
    this.m_OpenIdx++;
    this.m_tabName = record.tabName;
    return super.onDisplay(record);
  }

  private packsOf(activity: ActivityInfo): Pack[] {
    return firstRows<Pack>(activity)
      .filter((row) => isOnSale(activity, row) && (!this.m_tabName || row.tabname === this.m_tabName))
      .sort((a, b) => a.sort - b.sort);
  }

  refresh(activity: ActivityInfo): void {
    const packs = this.packsOf(activity);
    this.m_aryShowItem = packs.map(({ id }) => id);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: Item) => this.drawPack(activity, packs[index], item));
    list.numItems = packs.length;
  }

  override tick(activity: ActivityInfo): void {
    super.tick(activity);
    const packs = this.packsOf(activity);
    if (String(packs.map(({ id }) => id)) !== String(this.m_aryShowItem)) return this.refresh(activity);
    packs.forEach((pack, at) => {
      const item = this.view.getChild('lst_item').rowAt(at) as Item | null;
      if (item) item.getChild('text_time').text = timeText(activity, pack);
    });
  }

  private drawPack(activity: ActivityInfo, pack: Pack, item: Item): void {
    const { activityId, tempRewards } = activity;
    const { id, title, text, rechargeid, discount, ratio, discounticon } = pack;
    const { status, left } = stateOf(activity, pack);
    item.name = `pack_${id}`;
    this.drawPicture(pack, item);
    item.getChild('text_title').text = title;
    item.getChild('text_gift').text = discounticon ? `${text} ${ratio}` : text;
    item.getChild('text_paytime').text = TemplateReader.getLanguageById2(LEFT_TEXT, left);
    item.getChild('text_time').text = timeText(activity, pack);
    item.getChild('text_oldpirce').text = rechargeid > 0 && discount > 0 ? formerPriceOf(rechargeid, discount) : '';

    const rewards = LegionLogic.screenRewardByLegion(pack.rewards);
    const [fixed, boxes] = rewards.split('|');
    item.setPage('c_type', boxes ? 1 : 0);
    fillRewards(item.getChild('lst_rewards'), boxes ? '' : fixed);
    const choice = item.getChild('com_choose');
    if (boxes && status === WAITING) this.choices.showForSale(choice, id, rewards);
    else if (boxes) this.choices.showBought(choice, rewards, tempRewards.get(id));
    const button = item.getChild('btn_buy');
    const order = `${activityId}_${id}`;
    const ext = boxes ? () => this.choices.paymentText(choice, order) : order;
    drawSaleButton(button, status, rechargeid > 0 ? { product: rechargeid, ext } : {}, () =>
      ActivityLogic.sendGetReward(activityId, id),
    );
  }

  private onClickShowHorse(beast: number): void {
    openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION, { tab: beast });
  }

  /** Shows the hero, troop or beast of a pack, or else the tactic that the pack contains. */
  private drawPicture({ heroid, tips, rewards }: Pack, item: Item): void {
    const beings = splitList(heroid);
    const at = this.m_OpenIdx % Math.max(beings.length, 1);
    const being = beings[at] ?? '';
    const figure = item.getChild('com_hero').getChild('lod_hero');
    figure.visible = !!being;
    figure.url = '';
    item.getChild('text_tips').text = splitPlaces(tips)[at] ?? '';
    item.getChild('lod_ani').url = '';
    if (being.length === HERO_DIGITS) ComFunConfig.createHeroSpineAni(figure, null, being);
    else if (being)
      figure.url = being.length === TROOP_DIGITS ? ResConfig.getArmyBustUrl(being) : ResConfig.getHorseImgUrl(being);
    const isBeast = !!being && being.length !== HERO_DIGITS && being.length !== TROOP_DIGITS;
    const help = item.getChild('btn_tips');
    help.offAll(this);
    help.onClick(this, this.onClickShowHorse, [Number(being)]);
    const tactic = being
      ? undefined
      : splitList(rewards.split('|')[0])
          .map((entry) => itemRow(entry.split(':')[1]))
          .find((row) => row?.funid === GameDataConfig.ITEM_USE_FUNID_42);
    const method = tactic && TemplateReader.getTemplateById(TemplateReader.METHOD, tactic.data);
    item.setPage('c_hero', isBeast ? Picture.BEAST : being ? Picture.BEING : method ? Picture.TACTIC : Picture.NONE);
    if (!method) return;
    item.getChild('text_tips').text = method.name;
    item.getChild('lod_ani').url = ResConfig.getTacticalIcon(method.icon);
  }
}

function timeText({ startTime }: ActivityInfo, { time, closetime }: Pack): string {
  const secondsLeft = startTime + time + closetime - CharData.getCurServerTime();
  return (
    TemplateReader.getLanguageById(Text.REFRESHES_IN) + ComFunConfig.frameTime(Math.max(Math.ceil(secondsLeft), 0))
  );
}
