import { ResConfig } from '../../core/ResConfig';
import { GodOfWarData, type GradeRow } from './GodOfWarData';

interface Places {
  getChild(name: 'lod_icon' | 'lod_title'): { url: string };
}

/** Shows the emblem and the title of a God of War grade, by default of the player's own. */
export function showGrade(place: Places, grade: GradeRow = GodOfWarData.getTemGrades()): void {
  place.getChild('lod_icon').url = ResConfig.getGodOfWaricon(grade.icon);
  place.getChild('lod_title').url = ResConfig.getGodOfWaricon(grade.icon2);
}
