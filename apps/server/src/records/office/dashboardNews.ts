/** Collection `dashboard_news`. Written by the admin panel; every account sees the same items. */
import { NEWS_LIMITS } from "@quorvex/contracts/api/admin/news";
import { NEWS_CATEGORIES, type NewsCategory } from "@quorvex/contracts/api/dashboard";
import { MAX_LINK_LENGTH } from "@quorvex/rules/links/safeLink";
import mongoose, { Schema, type Types } from "mongoose";
import { recordSchema } from "../recordSchema.ts";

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

const address = { type: String, default: null, maxlength: MAX_LINK_LENGTH };

const schema = recordSchema<NewsItem>(
  {
    title: { type: String, required: true, trim: true, maxlength: NEWS_LIMITS.title },
    body: { type: String, default: "", trim: true, maxlength: NEWS_LIMITS.body },
    summary: { type: String, default: "", trim: true, maxlength: NEWS_LIMITS.summary },
    bodyHtml: { type: String, default: "", maxlength: NEWS_LIMITS.bodyHtml },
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
