import type { ComPublicData } from '../core/ComPublicData';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CityData } from './CityData';
import type { CityRow } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';
import { showCity } from './goToCity';

/** Pages of the controller `c_type` of a city in the list. */
enum CityBonus {
  /** The player must clear this city next. */
  NEXT,
  COLLECTABLE,
  /** The next bonus is not due yet. */
  WAITING,
  LOCKED,
}

/** Window with the cities that pay a regular bonus once the player has won all their campaign stages. */
export class WMapCitybonus extends QF_Window<'WolrdMap/WMapCityReward'> {
  private readonly cities = TemplateReader.getTemplateArray(TemplateReader.CITY).filter((row) => row.citybonus);
  /** Id of the last city whose campaign stages the player has won. */
  private lastCleared = 0;

  constructor() {
    super('WolrdMap/WMapCityReward');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getActivityOpenBg('img_cityreward_bg');
    view.getChild('lod_btn_bg').url = ResConfig.getActivityOpenBg('img_di1');
    view.getChild('lod_title').url = ResConfig.getActivityOpenBg('img_cityreward_title');
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_getall').onClick(this, this.onClicReceiveReward, ['']);
    const list = view.getChild('list_item');
    list.setVirtual();
    list.setRenderer(this, this.onRendererCity);
  }

  /** Opens at the first city with a bonus to collect, or at the first one that the player has not cleared. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    const needsPlayer = ({ id }: CityRow) => id > this.lastCleared || CityData.inst.isReceiveReward(id);
    const firstToShow = Math.max(0, this.cities.findIndex(needsPlayer));
    const isAnimated = false;
    const toTopOfView = true;
    if (!record?.isBack()) this.view.getChild('list_item').scrollToView(firstToShow, isAnimated, toTopOfView);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, this, this.update);
    return true;
  }

  /** Shows what depends on the player's progress, and then what depends on the time. */
  private update(): void {
    this.lastCleared = WorldMapData.getMaxCityClearanceId();
    const canCollectAll = this.lastCleared >= numberSetting(Setting.COLLECT_ALL_FROM_CITY);
    this.view.setPage('c_getall', canCollectAll);
    this.updateTime();
  }

  /** Called each second: draws all cities with their countdowns, because further bonuses may be due. */
  private updateTime(): void {
    this.view.getChild('list_item').numItems = this.cities.length;
    const hasBonus = this.cities.some((city) => CityData.inst.isReceiveReward(city.id));
    const collectAll = this.view.getChild('btn_getall');
    collectAll.enabled = hasBonus;
    collectAll.setPage('c_ani', hasBonus);
  }

  private bonusOf(index: number): CityBonus {
    const id = this.cities[index].id;
    const isCleared = id <= this.lastCleared;
    if (isCleared) return CityData.inst.isReceiveReward(id) ? CityBonus.COLLECTABLE : CityBonus.WAITING;
    const isNext = index === 0 || this.cities[index - 1].id <= this.lastCleared;
    return isNext ? CityBonus.NEXT : CityBonus.LOCKED;
  }

  /** Draws a city with its bonus, and with the time until the player can collect it. */
  private onRendererCity(index: number, row: UiOf<'WolrdMap/WMapCityReward.list_item_item'>): void {
    const city = this.cities[index];
    const id = city.id;
    const isCleared = id <= this.lastCleared;
    row.setPage('c_type', this.bonusOf(index));
    row.setPage('c_level', city.cityType - 1);
    row.getChild('log_bg').url = ResConfig.getActivityOpenBg(isCleared ? 'img_couplepic2' : 'img_couplepic1');
    row.getChild('text_number').text = String(id);
    row.getChild('text_city').text = city.name;
    row.getChild('lod_city').icon = ResConfig.getResCityIcon(city.cid, city.cityType);
    row.getChild('text_get_time').text = ComFunConfig.frameTime(
      Math.max(0, CityData.inst.getNextReceiveRewardTime(id) - CharData.time),
    );

    const rewards = this.rewardsOf(city);
    const list = row.getChild('lst_win');
    list.setRenderer(this, (place: number, slot: UiComponent) => ComSlot.setComSlot(slot, rewards[place]));
    list.numItems = rewards.length;

    // `bonusOf` decides which of the two buttons is visible.
    const collect = row.getChild('btn_get');
    collect.offAll(this);
    collect.onClick(this, this.onClicReceiveReward, [String(id)]);
    const goToNextCity = row.getChild('btn_go');
    goToNextCity.offAll(this);
    goToNextCity.onClick(this, this.onClicJumpCity);
  }

  /** The bonus that has added up in a city: "type:item:count" for each item. */
  private rewardsOf(city: CityRow): string[] {
    const periods = this.getRewardNum(city);
    return city.citybonus.split(',').map((reward) => {
      const [type, id, count] = reward.split(':');
      return `${type}:${id}:${Number(count) * periods}`;
    });
  }

  /** Number of whole periods since the bonus was last collected, up to a limit. */
  getRewardNum(city: CityRow): number {
    const lastCollected = CityData.bonusSign(city.id);
    if (!lastCollected || city.id > this.lastCleared) return 1;
    const seconds = Math.min(CharData.time - lastCollected, numberSetting(Setting.LONGEST_CITY_BONUS));
    return Math.max(1, Math.floor(seconds / city.bonuscd));
  }

  /** Collects the bonus of one city, or of all cities if `city` is empty. */
  private onClicReceiveReward(city: string): void {
    ManageBasis.PlayerLogic.sendPlayerComRwdSign('cityPass', city);
  }

  private onClicJumpCity(): void {
    this.closeInterface();
    showCity(WorldMapData.getMaxCityId());
  }
}
