import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';

// The places to which a source of an item leads. Most sources have none. Others lead to cities, stages of the trials,
// chapters of the proving ground, or races between legions. The link of the source lists their ids, as in "1_2_3", and
// the player taps one.

/**
 * A source of an item: a place or an event where the player can obtain it. Each source is a row of the table DropFrom.
 */
export type Source = NonNullable<ReturnType<typeof TemplateReader.getDropFromById>>[number];

/** A source can lead to several places: cities, stages, chapters or races between legions. */
export interface Place {
  id: number;
  name: string;
  open: boolean;
  /** Reason why the place is closed, '' if it is open. */
  why: string;
}

const NO_CITY_TEXT = 105714;
const NOT_CURRENT_RACE_TEXT = 601311;
/** Value of `city` in a link that leads to the furthest city without showing it as a place. */
const UNLISTED_CITY = '-5';
/** Sections of the proving ground have higher ids than its chapters. */
const FIRST_SECTION = 10;
export const ids = (text: string | undefined) => splitList(text, '_');
const { classes } = ManageBasis;

/** Id of the panel to which a source leads. */
export function targetOf(source: Pick<Source, 'pl_id'>): number {
  return Number(source.pl_id.split(':')[1]);
}

/** Whether a parameter of a link lists places, such as "1_2_3". The value "0" lists none. */
function listsPlaces(parameter: string | undefined): boolean {
  const [firstId] = (parameter ?? '').split('_');
  return Number(firstId) > 0;
}

/** Whether a link to the stages of heroes opens a certain city, so that the player has nothing to choose. */
function leadsToOneCity({ herowarbycity, city }: Source['dropData']): boolean {
  return !!herowarbycity || city === UNLISTED_CITY;
}

/** Whether the source leads to one of several cities, stages or chapters, so that the player must choose one. */
export function hasPlaces({ pl_id, dropData: linkParameters }: Source): boolean {
  switch (targetOf({ pl_id })) {
    // The places are races between legions.
    case Panel.LEGION_TASK_RACE:
      return true;
    case Panel.MAP_HEROFIGHTING:
      return !leadsToOneCity(linkParameters);
    case Panel.INSTANCE_YXSL:
      return !!linkParameters.dungeonid;
    case Panel.INSTANCE_JDZY:
      return listsPlaces(linkParameters.dungeonid) || listsPlaces(linkParameters.tab);
    default:
      return false;
  }
}

/** The places to which a source leads. Links list their ids as "1_2_3". */
export function placesOf(source: Source): Place[] {
  const { dropData } = source;
  switch (targetOf(source)) {
    case Panel.LEGION_TASK_RACE:
      return ids(dropData.FactionRace).map((id) => racePlace(Number(id)));
    case Panel.MAP_HEROFIGHTING:
      return ids(dropData.city).map((id) => cityPlace(Number(id)));
    case Panel.INSTANCE_YXSL:
      return ids(dropData.dungeonid).map((id) => trialPlace(Number(id)));
    case Panel.INSTANCE_JDZY:
      return ids(dropData.dungeonid || dropData.tab).map((id) => classicPlace(Number(id)));
    default:
      return [];
  }
}

function place(id: number, name: string | undefined, open: boolean, closedText: TextId): Place {
  return { id, name: name ?? '', open, why: open ? '' : TemplateReader.getLanguageById(closedText) };
}

/** `value` 0 and less mean the furthest city that the player has won. */
export function cityPlace(value: number): Place {
  const id = value > 0 ? value : classes.WorldMapData.getMaxCityClearanceId();
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, id);
  if (!row) return place(value, '', false, NO_CITY_TEXT);
  return place(value, row.name, isCleared(id), Text.NOT_CLEARED);
}

export function isCleared(id: number): boolean {
  return !!classes.WorldMapData.getCityIsClearance(id);
}

/** A stage of the heroes' trials. Stage 102 is the second one of chapter 1: "1-2". */
function trialPlace(id: number): Place {
  return place(id, `${Math.floor(id / 100)}-${id % 100}`, isTrialOpen(id), Text.NOT_CLEARED);
}

export function isTrialOpen(id: number): boolean {
  return !!classes.InstanceYXSLLogic.data.getIsUnLockLevel(id);
}

/** A chapter of the proving ground, or a section of one. Each day, other chapters are open. */
function classicPlace(id: number): Place {
  const table = id >= FIRST_SECTION ? TemplateReader.FB_CLASSIC_SECTION : TemplateReader.FB_CLASSIC_CHAPTER;
  const name = TemplateReader.getTemplateById(table, id)?.name;
  return place(id, name, isClassicOpen(id), Text.NOT_OPEN);
}

/**
 * Whether a chapter of the game mode "proving ground" is open. `id` is the id of the chapter or of one of its sections.
 */
export function isClassicOpen(id: number): boolean {
  const section = TemplateReader.getTemplateById(TemplateReader.FB_CLASSIC_SECTION, id);
  return !!classes.InstanceJDZYLogic.getJDZYIsOpen(section?.cid ?? id);
}

function racePlace(raceId: number): Place {
  const race = TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, raceId);
  return place(raceId, race?.name, isRaceNow(raceId), NOT_CURRENT_RACE_TEXT);
}

export function isRaceNow(id: number): boolean {
  return Number(classes.LegionData.inst.getLegionTaskRace()?.m_nRaceID) === id;
}
