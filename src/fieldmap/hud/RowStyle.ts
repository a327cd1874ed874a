/** Pages of the controller `c_style`, in the lists of monsters and of grails: the kind of target to which a row leads. */
export enum RowStyle {
  MONSTER,
  BOSS,
  GRAIL,
  TREASURE,
}
