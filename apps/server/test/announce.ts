/*
 * Stores an announcement in the database of a running system, then tells connected clients about
 * it through Redis. It opens its own connections to both for each call and closes them afterwards,
 * whether or not the work succeeded.
 */
import { Emitter } from "@socket.io/redis-emitter";
import { Redis } from "ioredis";
import mongoose from "mongoose";
import { announcementRooms } from "../src/core/realtime/rooms.ts";
import {
  type Announcement,
  Announcements,
  type AnnouncementTarget,
} from "../src/records/office/announcements.ts";

type Fields = Partial<Omit<Announcement, "target">> & { target?: AnnouncementTarget<string> };

interface Servers {
  databaseUri: string;
  redis: { url: string };
}

/** Publishes an announcement to a running system, as the admin API does. By default to everybody. */
export async function announce(servers: Servers, fields: Fields): Promise<void> {
  const database = await mongoose.createConnection(servers.databaseUri).asPromise();
  const redis = new Redis(servers.redis.url);
  try {
    // The model only fills in the id and defaults here. The insert below bypasses it, so
    // `createdAt` is set by hand.
    const announcement = new Announcements({ target: { kind: "all" }, ...fields }).toObject();
    await database
      .collection("announcements")
      .insertOne({ ...announcement, createdAt: new Date() });
    // Emitted after the insert, so a client that reacts to the id can already find the record.
    new Emitter(redis)
      .to(announcementRooms(announcement))
      .emit("announcement:new", { id: announcement._id.toHexString() });
  } finally {
    await Promise.all([database.close(), redis.quit()]);
  }
}
