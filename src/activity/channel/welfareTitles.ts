import { splitList } from '../../core/splitList';

/** A title of the platform welfare window: a row of its table. */
export interface WelfareTitle {
  id: number | string;
  defineID: number | string;
  operator: string;
  /** Which page shows it; its gifts carry the same number. */
  type: number | string;
  title: string;
  /** "kind,text|…" */
  childTitle?: string;
  /** "child,picture|…" */
  banner?: string;
  cstate?: number | string;
  /** Left out once everything is taken. */
  disappear?: number | string;
  redType?: number | string;
  sort?: number | string;
}

export interface SubTitle {
  type: number;
  title: string;
}

export function subTitles(title: WelfareTitle): SubTitle[] {
  return splitList(title.childTitle, '|').map((entry) => {
    const [type, text = ''] = entry.split(',');
    return { type: Number(type), title: text };
  });
}
