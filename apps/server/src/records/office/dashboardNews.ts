/** Collection `dashboard_news`. Written by the admin panel; every account sees the same items. */
import { NEWS_CATEGORIES, type NewsCategory } from "@quorvex/contracts/api/dashboard";
import mongoose, { Schema, type Types } from "mongoose";

export interface NewsItem {
  _id: Types.ObjectId;
  title: string;
  /** Plain text, used when there is no HTML. */
  body: string;
  summary: string;
  /** As the editor produced it; sanitised on every read. */
  bodyHtml: string;
  coverImageUrl: string | null;
  category: NewsCategory;
  publishedAt: Date;
  /** False once archived. */
  active: boolean;
  link: string | null;
  expiresAt: Date | null;
  /** The administrator. */
  createdBy: Types.ObjectId | null;
  createdAt: Date;
  updatedAt: Date;
}

const address = { type: String, default: null, maxlength: 500 };

const schema = new Schema<NewsItem>(
  {
    title: { type: String, required: true, trim: true, maxlength: 160 },
    body: { type: String, default: "", trim: true, maxlength: 2_000 },
    summary: { type: String, default: "", trim: true, maxlength: 300 },
    bodyHtml: { type: String, default: "", maxlength: 20_000 },
    coverImageUrl: address,
    category: { type: String, enum: NEWS_CATEGORIES, required: true },
    publishedAt: { type: Date, default: Date.now },
    active: { type: Boolean, default: true },
    link: address,
    expiresAt: { type: Date, default: null },
    createdBy: { type: Schema.Types.ObjectId, default: null },
  },
  { timestamps: true, collection: "dashboard_news" },
);

schema.index({ active: 1, publishedAt: -1 });

export const DashboardNews = mongoose.model("DashboardNews", schema);
