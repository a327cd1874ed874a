import { lessonEnd } from '../core/lessonEnd';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { GuideLogic } from '../tasks/tutorial/GuideLogic';

// Tutorial lessons on the automatic dispatches of troop groups: to city wars and to the field map. A player gets at
// most one lesson on each. `PlayerGroupsData.checkGuide` starts it.

/** The lessons, by the first step of each. */
const AutoLesson = {
  GUARD_CITIES: 2001,
  FORM_GROUP_FOR_CITIES: 2501,
  /** Other legions hold all cities that the player has cleared, so his groups have no city to guard. */
  CLEAR_ANOTHER_CITY: 4401,
  FORM_GROUP_AND_CLEAR_CITY: 4301,
  WORK_ON_FIELD_MAP: 2101,
  FORM_GROUP_FOR_FIELD_MAP: 2601,
} as const;

/** `upToLevel`: highest player level at which the lessons are given. */
const CITY_DISPATCH = {
  lessons: [
    AutoLesson.GUARD_CITIES,
    AutoLesson.FORM_GROUP_FOR_CITIES,
    AutoLesson.FORM_GROUP_AND_CLEAR_CITY,
    AutoLesson.CLEAR_ANOTHER_CITY,
    // The table `GUIDE` does not have these two at present.
    3401,
    3501,
  ],
  upToLevel: 35,
};
const FIELD_DISPATCH = {
  lessons: [AutoLesson.WORK_ON_FIELD_MAP, AutoLesson.FORM_GROUP_FOR_FIELD_MAP],
  upToLevel: 50,
};

/** Whether the player's level still allows a lesson on this dispatch, and he has never had one. */
export function needsLesson(isForCities: boolean): boolean {
  const { lessons, upToLevel } = isForCities ? CITY_DISPATCH : FIELD_DISPATCH;
  const hasLessons = !!TemplateReader.getTemplateById(TemplateReader.GUIDE, lessons[0]);
  if (!hasLessons || CharData.lv > upToLevel) return false;
  return !lessons.some((lesson) => CharData.GuideDone.includes(String(lessonEnd(lesson))));
}

/** The lesson on the automatic city war that suits the player's groups and cities. */
export function cityLesson({ hasGroup, hasCityToGuard }: { hasGroup: boolean; hasCityToGuard: boolean }): number {
  if (hasCityToGuard) return hasGroup ? AutoLesson.GUARD_CITIES : AutoLesson.FORM_GROUP_FOR_CITIES;
  return hasGroup ? AutoLesson.CLEAR_ANOTHER_CITY : AutoLesson.FORM_GROUP_AND_CLEAR_CITY;
}

/** The lesson on the automatic dispatch to the field map. */
export const fieldLesson = (hasGroup: boolean): number =>
  hasGroup ? AutoLesson.WORK_ON_FIELD_MAP : AutoLesson.FORM_GROUP_FOR_FIELD_MAP;

/** Marks a lesson on a dispatch as done, because the player has started such a dispatch himself. */
export function skipLesson(isForCities: boolean): void {
  const { upToLevel } = isForCities ? CITY_DISPATCH : FIELD_DISPATCH;
  if (CharData.lv >= upToLevel) return;
  const lastStepId = lessonEnd(isForCities ? AutoLesson.GUARD_CITIES : AutoLesson.WORK_ON_FIELD_MAP);
  const lastStep = TemplateReader.getTemplateById(TemplateReader.GUIDE, lastStepId);
  const isDone = CharData.GuideDone.includes(String(lastStepId));
  if (lastStep && !isDone) GuideLogic.senRecord(lastStep);
}
