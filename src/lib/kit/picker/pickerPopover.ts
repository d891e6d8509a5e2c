/** Where the panel of a picker stands beside its field. All boxes are in px of the window. */

export type PickerKind = 'date' | 'time' | 'list';

/** To the field, and to the edges of the app. */
export const POPOVER_MARGIN = 8;

interface Place {
  readonly anchor: DOMRectReadOnly;
  /** The panel keeps within it. */
  readonly root: DOMRectReadOnly;
  readonly width: number;
  readonly height: number;
  readonly kind: PickerKind;
}

export const placePopover = ({ anchor, root, width, height, kind }: Place) => {
  const fitsBelow = anchor.bottom + POPOVER_MARGIN + height <= root.bottom - POPOVER_MARGIN;
  const fitsAbove = anchor.top - POPOVER_MARGIN - height >= root.top + POPOVER_MARGIN;
  const above = !fitsBelow && fitsAbove;
  const top = above
    ? anchor.top - POPOVER_MARGIN - height
    : Math.min(anchor.bottom + POPOVER_MARGIN, root.bottom - POPOVER_MARGIN - height);
  const left = kind === 'list' ? anchor.right - width : anchor.left;
  return {
    above,
    top: Math.max(top, root.top + POPOVER_MARGIN),
    left: Math.max(Math.min(left, root.right - POPOVER_MARGIN - width), root.left + POPOVER_MARGIN),
  };
};
