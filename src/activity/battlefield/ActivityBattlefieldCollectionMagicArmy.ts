import { sendGetReward } from '../claims';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiLoader } from '../../engine/ui/UiLoader';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { WorldMapLogic } from '../../worldmap/WorldMapLogic';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { type ActivityRow, firstRows } from '../activityRows';
import { isNotice } from '../runningActivities';
import { toCity } from '../toCity';
import type { BattlefieldCollectionParam } from './BattlefieldCollectionParam';
import { BattlefieldPage } from './BattlefieldPage';

const CITIES_LEFT_TEXT = 108374;
const ABOUT_CITIES_TEXT = 9900161;
/** Status of a city about which nothing is known, besides those of a reward (`WAITING`, `CLAIMABLE`, `CLAIMED`). */
const UNKNOWN = -1;
/** Rows of the list have two backgrounds in turn. */
const ROW_STYLES = 2;

/** Pages of the controller `c_process`: where the player's portrait is shown. */
enum Portrait {
  IN_THIS_ROW,
  ELSEWHERE,
}

/**
 * Rewards for clearing campaign cities (winning all stages of a city). The list is a road: the player's portrait stands
 * at the last city that he has cleared. After the event, the page shows what he had reached before its end.
 *
 * The event is part of a series. `runningEvent` is the event itself, `binding.activity` the series.
 */
export class ActivityBattlefieldCollectionMagicArmy extends BattlefieldPage<'ActivityOpen/ThreadMission'> {
  /** Number of players who have cleared each city, by city id. */
  private readonly counts = new Map<number, number>();

  constructor() {
    super('ActivityOpen/ThreadMission');
    const help = this.view.getChild('btn_tips1');
    help.onClick(this, () => explain(ABOUT_CITIES_TEXT, help));
    this.view.getChild('lst_city').setRenderer(this, this.onRenderItemItem);
  }

  /** Scrolls to the first city that is not finished, with the last finished one above it. */
  override onDisplay(record: BattlefieldCollectionParam): boolean {
    if (!super.onDisplay(record)) return false;
    const firstUnfinished = this.rows.findIndex(({ id }) => this.getItemStatus(id) !== CLAIMED);
    this.view.getChild('lst_city').scrollToView(Math.max(firstUnfinished - 1, 0));
    GameEventManager.onMsg(Proto.API.ProtoInstance_InstanceGetCrossNumReq, this, this.eventGetCrossNum);
    this.requestCounts();
    return true;
  }

  protected override onNewDay(): void {
    this.requestCounts();
  }

  /** Requests how many players have cleared each city. */
  private requestCounts(): void {
    WorldMapLogic.sendGetCrossNum(this.rows.map(({ target }) => target).join(','));
  }

  private eventGetCrossNum({ nums }: Reply<'ProtoInstance_InstanceGetCrossNumReq'>): void {
    for (const [city, count] of Object.entries(nums)) this.counts.set(Number(city), count);
    this.binding.refreshView();
  }

  /**
   * Called when the page opens and after each change: lists the cities, and shows how many the player must clear until
   * the next reward.
   */
  refresh(): void {
    const { rows } = this;
    const next = rows.find(({ id }) => this.getItemStatus(id) === WAITING);
    if (this.runningEvent)
      this.view.getChild('text_ing').text = next
        ? TemplateReader.getLanguageById2(CITIES_LEFT_TEXT, Number(next.target) - WorldMapData.getMaxCityClearanceId())
        : '';
    this.view.getChild('lst_city').numItems = rows.length;
  }

  /** Draws a city with its reward, the player's portrait, and the number of players who have cleared the city. */
  private onRenderItemItem(index: number, item: UiOf<'ActivityOpen/ThreadMission.lst_city_item'>): void {
    const { rows } = this;
    const row = rows[index];
    const city = Number(row.target);
    const status = this.getItemStatus(row.id);
    const isFinalCity = index === rows.length - 1;
    item.name = `city_${row.id}`;
    item.setPage('c_style', index % ROW_STYLES);
    item.setPage('c_end', isFinalCity);
    item.setPage('c_process', this.isPlayerAt(index) ? Portrait.IN_THIS_ROW : Portrait.ELSEWHERE);
    // A city of unknown status looks like one that is not cleared.
    item.setPage('c_state', status === UNKNOWN ? WAITING : status);

    const reward = item.getChild('com_rewards');
    ComSlot.setComSlot(reward, String(row.rewards)).setOnClick(false);
    reward.showRedPoint(status === CLAIMABLE);
    item.offAll(this);
    item.onClick(this, this.onClickRow, [row]);

    this.drawCityPicture(item.getChild('lod_city'), city);
    item.getChild('text_cityname').text = cityName(city);
    PlayerHeadFrameLogic.updateHead(item.getChild('com_playerhead').getChild('com_herohead'));

    const players = this.counts.get(city);
    item.getChild('text_num').text =
      players === undefined ? '' : TemplateReader.getLanguageById2(Text.DONE_BY, players);
  }

  /** A tap on the picture leads to the city. A tap beside it belongs to the row, and claims the reward. */
  private drawCityPicture(picture: UiLoader, city: number): void {
    picture.url = ResConfig.getCityIconByID(city);
    picture.offAll(this);
    picture.onClick(this, (info: PointerInfo) => {
      info.stop();
      this.onClickCity(city);
    });
  }

  /**
   * Whether the player's portrait stands at this city: he has cleared it, but not the next one. No city has the
   * portrait when all are cleared.
   */
  private isPlayerAt(index: number): boolean {
    const [city, nextCity] = this.rows.slice(index);
    const isCleared = ({ id }: ActivityRow) => [CLAIMABLE, CLAIMED].includes(this.getItemStatus(id));
    return !!nextCity && isCleared(city) && !isCleared(nextCity);
  }

  /**
   * Status of a city. While the event runs, this is the status of its reward. Afterwards, `CLAIMED` means that the player
   * has cleared the city before the end of the event, and `WAITING` that he was too late.
   */
  getItemStatus(id: number): number {
    const { runningEvent } = this;
    if (runningEvent) return runningEvent.mapItem.get(id)?.status ?? UNKNOWN;
    const isSeriesAnnounced = isNotice(this.binding.m_activityId);
    if (isSeriesAnnounced) return UNKNOWN;

    const row = this.rows.find((other) => other.id === id);
    const city = WorldMapData.WCityDataS.get(Number(row?.target));
    if (!city?.passValid) return UNKNOWN;
    const wasInTime = city.passtime <= this.endTime;
    return wasInTime ? CLAIMED : WAITING;
  }

  /**
   * Server time at which the event ends. The server no longer sends a past event, so its end is calculated: the table of
   * the series says how long after the start of the series the event begins, and `ACTIVITY_PLAN` how long it takes.
   */
  private get endTime(): number {
    const { activity: series } = this.binding;
    const eventInSeries = series && firstRows(series).find(({ define }) => Number(define) === this.actDefineID);
    const plans = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_PLAN);
    const plan = plans.find(({ define }) => define === this.actDefineID);
    if (!eventInSeries || !plan) return 0;
    const secondsUntilEvent = Number(eventInSeries.time);
    const duration = plan.time;
    return series.startTime + secondsUntilEvent + duration;
  }

  protected showTime(text: string): void {
    this.view.getChild('text_time').text = text;
  }

  /** Claims the reward of a city. If it cannot be claimed, shows what the reward is. */
  private onClickRow({ id, rewards }: ActivityRow): void {
    const { runningEvent } = this;
    if (runningEvent && this.getItemStatus(id) === CLAIMABLE) {
      sendGetReward(runningEvent.activityId, id);
      return;
    }
    const [type, itemId, count] = String(rewards).split(':').map(Number);
    ComSlot.ShowItemInfo(type, itemId, count);
  }

  /** Shows a city on the world map, or the player's current city if he has not come as far as that. */
  private onClickCity(city: number): void {
    const reachableCity = WorldMapData.JudgeCityJump(city) ? city : WorldMapData.getMaxCityId();
    this.leave();
    toCity(reachableCity, this);
  }
}
