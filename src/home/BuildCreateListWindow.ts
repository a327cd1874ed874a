import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { PointerInfo } from '../engine/Input';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import type { BuildCreateListWindowData } from './panelRecords';
import { buildingsFor, isSeasonPlace, ConditionKind } from './rules';

/** In place of a plot's number, for a building that stands on none yet. */
const NO_PLOT = 0;

/** A building that the player can choose for the plot. */
interface Entry {
  id: number;
  /** Number of buildings of this kind that the player has. */
  curValue: number;
  /** Number of buildings of this kind that the great hall allows. */
  maxValue: number;
  /** What the building still needs, such as "Needs Academy Lv. 2"; empty if it can be built. */
  lockDes: string;
  /** Id of the building whose level is too low; 0 if `lockDes` is empty. */
  lockBuildID: number;
}

/**
 * Window with the buildings that can be built on an empty plot. A tap on a building opens the window in which the
 * player builds it (`onChoose`). The button of a building that needs another one leads there (`onGo`).
 */
export class BuildCreateListWindow extends QF_Window<'Home/BuildCreateListLayer'> {
  private record: BuildCreateListWindowData | null = null;
  private entries: Entry[] = [];
  private readonly list = this.view.getChild('list_build_list');

  constructor() {
    super('Home/BuildCreateListLayer');
    this.list.setRenderer(this, this.onRender);
    this.list.on('clickitem', this, this.onChoose);
  }

  /** Lists the buildings for the plot. Those that the player can build now come first, except on plots of a season. */
  override onDisplay(record: BuildCreateListWindowData | null = null): boolean {
    super.onDisplay(record);
    if (!record?.data) return false;
    this.record = record;
    const { place } = record.data;
    const isSeason = !!ManageBasis.CrossServerLogic?.isCrossService();
    const isSeasonPlot = isSeason && isSeasonPlace(place);
    this.entries = buildingsFor(place, isSeason).map((id) => entryOf(id, { needsNothing: isSeasonPlot }));
    if (!isSeasonPlot) this.entries.sort(compareEntries);
    this.list.numItems = this.entries.length;
    const highlighted = this.entries.findIndex(({ id }) => id === record.targetBuildID);
    this.list.scrollToView(Math.max(highlighted, 0));
    return true;
  }

  /** Shows a building, how many of this kind the player has, and what it still needs. */
  private onRender(index: number, row: UiObject): void {
    const item = row as UiOf<'Home/BuildCreateListLayer.list_build_list_item'>;
    const entry = this.entries[index];
    const { id, curValue: existing, maxValue: allowed, lockDes: missingBuilding, lockBuildID } = entry;
    const building = TemplateReader.getTemplateById(TemplateReader.BUILD, id);
    item.name = `building_${id}`;
    item.data = entry;
    item.setPage('c_state', id === this.record?.targetBuildID);
    item.getChild('lod_icon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id);
    item.getChild('txt_name').text = building?.name ?? '';
    const descriptionText = Number(building?.desc) as TextId;
    item.getChild('txt_des').text = descriptionText ? TemplateReader.getLanguageById(descriptionText) : '';

    // Why the player cannot build another one of this kind: another building is missing, or he has all he may have.
    const obstacle = obstacleText(entry);
    const isTopLevel = true;
    const mostEver = BuildData.getBuildCreateValue(id, isTopLevel);
    // Once the player has as many as the top level of the great hall allows, he can do nothing about it.
    const canHaveMoreLater = existing < mostEver;
    Object.assign(item.getChild('txt_tip'), { text: obstacle, visible: !!obstacle && canHaveMoreLater });

    Object.assign(item.getChild('bar_build'), { max: allowed, value: existing });
    Object.assign(item.getChild('txt_value'), {
      text: ComFunConfig.frameColorCurrAndMax(existing, allowed),
      visible: allowed > 0,
    });
    const goButton = item.getChild('btn_ok');
    goButton.visible = !!missingBuilding;
    goButton.offClick(this, this.onGo);
    goButton.onClick(this, this.onGo, [lockBuildID]);
  }

  /** Shows the building whose level is too low. */
  private onGo(buildId: number, event: PointerInfo): void {
    // A tap on the button must not also choose the row.
    event.stop();
    this.closeInterface();
    GameEventManager.event(GameEventType.BUILD_OPEN_BUILD_UPLEVEL, buildId);
  }

  /** Opens the window in which the player can build what he has tapped. */
  private onChoose(item: UiObject): void {
    const entry = item.data as Entry;
    const plot = this.record?.data;
    if (isFull(entry) || !plot) return;
    this.closeInterface();
    openPanel(PanelManageIdx.BUILD_UPLEVEL_DLG, { id: entry.id, landID: plot.landID });
    guideDone();
  }
}

const isFull = ({ curValue, maxValue }: Entry) => curValue >= maxValue;

function obstacleText(entry: Entry): string {
  const { lockDes: missingBuilding, maxValue: allowed } = entry;
  if (missingBuilding) return missingBuilding;
  const isLimitReached = allowed > 0 && isFull(entry);
  return isLimitReached ? TemplateReader.getLanguageById(Text.LIMIT_REACHED) : '';
}

/** Sorts the kinds: first those that can be built, then those at their limit, last those that need another building. */
function compareEntries(a: Entry, b: Entry): number {
  const byMissingBuilding = Number(!!a.lockDes) - Number(!!b.lockDes);
  const byLimit = Number(isFull(a)) - Number(isFull(b));
  return byMissingBuilding || byLimit || a.id - b.id;
}

/**
 * Returns how many buildings of a kind the player has and may have, and which building he needs before the first one.
 * Buildings on the plots of a season need nothing (`needsNothing`).
 */
function entryOf(id: number, { needsNothing }: { needsNothing: boolean }): Entry {
  const existing = BuildData.getBuildValue(id);
  const allowed = BuildData.getBuildCreateValue(id);
  const firstLevel = 1;
  const conditions = existing > 0 || needsNothing ? [] : BuildData.getBuildUpLevelNeedItemEx(NO_PLOT, id, firstLevel);
  // The window names only one building whose level is too low.
  const missing = conditions.findLast(({ type, ok }) => type === ConditionKind.BUILDING && !ok);
  return {
    id,
    curValue: existing,
    maxValue: allowed,
    lockDes: missing ? TemplateReader.getLanguageById2(Text.NEEDS_BUILDING, missing.buildName, missing.need_value) : '',
    lockBuildID: missing?.id ?? 0,
  };
}
