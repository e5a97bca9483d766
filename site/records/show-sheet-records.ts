/** The Show Sheet: a show's booking and listing facts on one page. */

/** A text is empty while it is not set. Times are 24-hour; the lineup has one band per line. */
export type SheetTexts = Record<
  | 'title'
  | 'date'
  | 'venueId'
  | 'age'
  | 'doorsTime'
  | 'startTime'
  | 'lineup'
  | 'description'
  | 'url'
  | 'livestreamUrl'
  | 'endTime'
  | 'price',
  string
>;

export interface ShowSheet extends SheetTexts {
  venue: string;
  sneakPeek: boolean;
  flyer?: { src: string; credit: string };
  /** Date, doors, music start and venue change only through a reviewed change. */
  scheduleLocked: boolean;
  listingRevision: string;
}

/** The parts of a show's guide that its sheet needs. */
export interface SheetOfGuide {
  sheetFacts: ShowSheet;
  /** The names that the lineup picker offers. */
  sheetBands: string[];
  /** The lineup follows the offers made to bands. */
  bookingManaged: boolean;
  /** What fans see beyond the facts. */
  publicPreview: {
    flyer?: { src: string; credit: string };
    addressPrivate: boolean;
    admissionLabel: string;
    flyerCredit?: { name: string };
  };
}

/** The body of `PUT /workspace/shows/<id>/guide/sheet`. */
export interface ShowSheetEdit {
  revision: number;
  listingRevision: string;
  /** Only the fields that were changed. */
  fields: Partial<SheetTexts & Pick<ShowSheet, 'sneakPeek'>>;
  requestDate: boolean;
}
