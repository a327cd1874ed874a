import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { type UiOf, UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CLAIMABLE, OPEN, TAKEN } from '../../tasks/TaskData';
import { TaskLogic } from '../../tasks/TaskLogic';
import { TaskType } from '../../tasks/TaskType';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { WorldMapLogic } from '../../worldmap/WorldMapLogic';
import { ChapterBlocks } from './ChapterBlocks';
import { passedShare } from './missionRules';

const { API } = Proto;
/** Number of missions that the page has room for. */
const MISSIONS = 2;
/** Status of a city whose task the client has not received. */
const UNKNOWN = -1;
/** Pages of the controller "c_process". */
enum Portrait {
  SHOWN,
  HIDDEN,
}

/** Page of the first chapter: rewards for conquering the cities of the campaign. */
export class ServerMissionHero extends Page<'Rise/Rise_Hero'> {
  private readonly blocks: ChapterBlocks;
  private cities: RowOf<typeof TemplateReader.CITY_REWARDS>[] = [];
  /** Number of players who have conquered each city. */
  private readonly counts = new Map<number, number>();

  constructor(chapter = 1) {
    super('Rise/Rise_Hero');
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter, true);
    const list = view.getChild('lst_city');
    list.setVirtual();
    list.setRenderer(this, this.drawCity);
  }

  /** Lists the cities, and scrolls to the first one whose reward the player has not claimed. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    const firstUnclaimed = this.cities.findIndex(({ id }) => stateOf(id) !== TAKEN);
    // The city before the first unclaimed one stays visible.
    const [isAnimated, putsAtTop] = [false, true];
    this.view.getChild('lst_city').scrollToView(Math.max(0, firstUnclaimed - 1), isAnimated, putsAtTop);
    WorldMapLogic.sendGetCrossNum(this.cities.map(({ target }) => target).join());
    GameEventManager.on(GameEventType.TASK_UPDATE, this, this.update);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetCrossNumReq, this, this.onCounts);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }

  private update(): void {
    this.cities = TemplateReader.getTemplateArray(TemplateReader.CITY_REWARDS);
    this.view.getChild('lst_city').numItems = this.cities.length;
    this.blocks.draw(MISSIONS);
  }

  /** Receives by how many players each city has been conquered. */
  private onCounts({ nums }: Reply<'ProtoInstance_InstanceGetCrossNumReq'>): void {
    for (const [city, count] of Object.entries(nums)) this.counts.set(Number(city), count);
    this.view.getChild('lst_city').numItems = this.cities.length;
  }

  /**
   * Whether the player's portrait marks a city: he has conquered this city, but not the next one. The last city has no
   * next one, and is never marked.
   */
  private isMarked(index: number): boolean {
    const { id } = this.cities[index];
    const isLast = index === this.cities.length - 1;
    const isConquered = stateOf(id) > OPEN;
    return isConquered && !isLast && stateOf(id + 1) === OPEN;
  }

  /**
   * Shows a city with its reward, and how many players have conquered it. The player's portrait marks the city that
   * he has conquered last.
   */
  private drawCity(index: number, item: UiOf<'Rise/Rise_Hero.lst_city_item'>): void {
    const { id, target: city, num: fullCount, rewards } = this.cities[index];
    item.name = `city_${id}`;
    item.setPage('c_style', index % 2);
    item.setPage('c_end', index === this.cities.length - 1);
    item.setPage('c_process', this.isMarked(index) ? Portrait.SHOWN : Portrait.HIDDEN);
    // A city whose state the server has not sent is shown as not conquered.
    item.setPage('c_state', Math.max(OPEN, stateOf(id)));
    this.drawReward(id, rewards, item.getChild('com_rewards'));
    const picture = item.getChild('lod_city');
    picture.url = ResConfig.getCityIconByID(city);
    picture.offAll(this);
    picture.onClick(this, () => goToCity(city));
    item.getChild('text_cityname').text = cityName(city);
    const head = item.getChild('com_playerhead').getChild('com_herohead');
    head.getChild('loader_content').url = ResConfig.getHeroHeadUrl(CharData.getHeadId);
    const percent = passedShare(this.counts.get(city) ?? 0, fullCount);
    item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.DONE_BY, `${percent}%`);
  }

  /** Shows the reward "type:id:count" for a city. A tap claims it, or explains the item if it can't be claimed. */
  private drawReward(id: number, reward: string, slot: UiComponent): void {
    ComSlot.setComSlot(slot, reward).setOnClick(false);
    slot.offAll(this);
    slot.onClick(this, () => {
      const [type, itemId] = reward.split(':');
      if (stateOf(id) === CLAIMABLE) TaskLogic.sendServerMissionReward(TaskType.City, id);
      else ComSlot.ShowItemInfo(Number(type), itemId);
    });
  }
}

const stateOf = (city: number) => TaskLogic.getTaskData(TaskType.City, city)?.nStatus ?? UNKNOWN;

/** Shows a city on the world map, or the player's current city if he has not come as far as that. */
function goToCity(city: number): void {
  const { PanelManage, SceneManage, WorldMap } = ManageBasis;
  PanelManage.hideAllNoMainUI();
  const reachableCity = WorldMapData.JudgeCityJump(city) ? city : WorldMapData.getMaxCityId();
  const reloadsMap = false;
  SceneManage.changeScene(
    SceneType.WMAP,
    reloadsMap,
    Callback.of(null, () => WorldMap.MapMoveToCity(reachableCity)),
  );
}
